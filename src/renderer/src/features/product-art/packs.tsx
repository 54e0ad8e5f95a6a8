// Drawings of packaging: bottles, cans, tins, bags and boxes.
import { C, lit, mix, shade } from './colours';
import { box, type DrawingProps, oval, Shine, Solid } from './paint';

export function Bottle({ id, contents, recipe: { kind } }: DrawingProps) {
  // The contents are inset 2 units from the outer shape, which leaves a pale wall all round. They
  // and the label are children of Solid, so the lighting covers them too. The "remedy" kind swaps
  // the printed lines for a cross, and any other kind, or none, keeps the lines.
  return (
    <>
      <Solid
        id={id}
        d="M52 16H68V26C68 36 76 36 76 46V90A8 8 0 0 1 68 98H52A8 8 0 0 1 44 90V46C44 36 52 36 52 26Z"
        fill={C.porcelain}
      >
        <path
          d="M54 30H66C67 38 74 39 74 47V89A7 7 0 0 1 67 96H53A7 7 0 0 1 46 89V47C46 39 53 38 54 30Z"
          fill={contents}
        />
        <path d={box(44, 52, 32, 22)} fill={C.porcelain} />
        {kind === 'remedy' ? (
          <path d="M60 56V70M53 63H67" stroke={C.leaf} strokeWidth={5} />
        ) : (
          <path
            d="M50 60H66M50 66H60"
            stroke={shade(contents, 0.2)}
            strokeWidth={2.6}
            strokeLinecap="round"
          />
        )}
      </Solid>
      <Solid id={id} d={box(50, 12, 20, 8, 2.6)} fill={mix(contents, '#7A6A58', 0.6)} />
    </>
  );
}

export function Can({ id, contents }: DrawingProps) {
  // The widest oval has a radius of 16, half the can's width, so it hides the flat top edge at y
  // 30. The label is only a faint white band, which lets the recipe's colour show through.
  return (
    <>
      <Solid id={id} d="M44 30H76V86A6 6 0 0 1 70 92H50A6 6 0 0 1 44 86Z" fill={contents} />
      <path d={oval(60, 30, 16, 4.6)} fill={lit(contents, 0.5)} />
      <path d={oval(60, 30, 13, 3.4)} fill={shade(contents, 0.25)} />
      <path d={oval(60, 29.4, 6, 1.7)} fill={lit(contents, 0.7)} />
      <Shine d={box(44, 50, 32, 18)} opacity={0.14} />
      <Shine d={box(48, 38, 3.5, 46, 1.7)} opacity={0.4} />
    </>
  );
}

/**
 * The recipe's colour is not used: every bag has the same paper tones.
 */
export function Bag({ id }: DrawingProps) {
  // The folded top is drawn last and ends at y 46, over a darker strip that reaches 49. The 3
  // units left showing look like the fold's shadow.
  return (
    <>
      <Solid id={id} d="M41 40L37 87Q37 94 44 94H76Q83 94 83 87L79 40Z" fill={C.bread}>
        <path d="M75 44L73 94" stroke={shade(C.bread, 0.2)} strokeWidth={1.6} />
        <path d={box(45, 57, 25, 23, 3)} fill={C.porcelain} />
        <path d="M50 65H65M50 72H59" stroke={C.bread} strokeWidth={3} strokeLinecap="round" />
      </Solid>
      <path d="M41 44H79L80 49H40Z" fill={shade(C.bread, 0.3)} />
      <Solid id={id} d="M42 27H78L80 46H40Z" fill={lit(C.bread, 0.18)} />
    </>
  );
}

export function Spray({ id, contents }: DrawingProps) {
  // The neck spans y 26 to 42 and is covered at both ends, by the head down to 28 and by the body
  // from 40. The label sits outside Solid, so it stays flat white without the lighting.
  return (
    <>
      <path d={box(52, 26, 14, 16)} fill={shade(contents, 0.3)} />
      <path
        d="M72 22H82L78 30"
        fill="none"
        stroke={shade(C.plastic, 0.2)}
        strokeWidth={4}
        strokeLinecap="round"
        strokeLinejoin="round"
      />
      <path d="M50 18H68A4 4 0 0 1 72 22V28H50Z" fill={C.plastic} />
      <Solid
        id={id}
        d="M46 46Q46 40 52 40H66Q74 40 74 48V86A8 8 0 0 1 66 94H54A8 8 0 0 1 46 86Z"
        fill={contents}
      />
      <path d={box(46, 56, 28, 20)} fill={C.porcelain} />
    </>
  );
}

export function Tin({ id, contents }: DrawingProps) {
  // The handle's legs end at y 40, just inside the lid's oval, which is drawn later and hides
  // their ends. The metal is always steel; the recipe's colour appears only on the label.
  return (
    <>
      <path
        d="M40 40V30a20 20 0 0 1 40 0V40"
        fill="none"
        stroke={shade(C.steel, 0.35)}
        strokeWidth={3}
      />
      <Solid id={id} d="M34 44H86V86A8 8 0 0 1 78 94H42A8 8 0 0 1 34 86Z" fill={C.steel} />
      <path d={oval(60, 44, 26, 7)} fill={lit(C.steel, 0.4)} />
      <path d={oval(60, 43, 21, 5)} fill={shade(C.steel, 0.2)} />
      <path d={box(34, 58, 52, 26)} fill={lit(contents, 0.25)} />
      <path d={box(34, 58, 52, 8)} fill={shade(contents, 0.12)} />
      <path d={oval(60, 75, 12, 6)} fill={contents} stroke={shade(contents, 0.25)} />
    </>
  );
}

export function Carton({ id, contents, recipe: { kind } }: DrawingProps) {
  // The three visible faces meet at (60, 70). The tape joins the midpoints of two opposite top
  // edges, and the label falls 7 units over 16, the same slope as the left face's 14 over 32, so
  // both look flat on the box. Contents are drawn last, in front, and only for the two kinds
  // tested here.
  return (
    <>
      <path d="M28 56L60 70V100L28 86Z" fill={shade(contents, 0.3)} />
      <path d="M92 56L60 70V100L92 86Z" fill={shade(contents, 0.12)} />
      <path d="M60 42L92 56L60 70L28 56Z" fill={lit(contents, 0.28)} />
      <path d="M44 49L76 63" stroke={shade(contents, 0.24)} strokeWidth={4} opacity={0.6} />
      <path d="M34 70l16 7v10l-16-7z" fill={C.porcelain} opacity={0.75} />
      {kind === 'fixings' && <Screws />}
      {kind === 'batteries' && <Batteries id={id} />}
    </>
  );
}

function Screws() {
  // Each screw is drawn around the origin, so it turns about its own middle before moving to (70,
  // 92) or (84, 95). The head comes after the shaft to cover its blunt end.
  return [-24, 14].map((angle, i) => (
    <g key={angle} transform={`translate(${70 + 14 * i} ${92 + 3 * i}) rotate(${angle})`}>
      <path d="M-12-2.6H12L17 0L12 2.6H-12Z" fill={C.steel} stroke={C.darkSteel} />
      <path d="M-5-3L-7 3M0-3L-2 3M5-3L3 3M10-3L8 3" stroke={C.darkSteel} strokeWidth={1.4} />
      <path d="M-17-6H-13L-10 0L-13 6H-17Z" fill={C.chrome} stroke={C.darkSteel} />
    </g>
  ));
}

function Batteries({ id }: { id: string }) {
  // Each cell is 14 wide, so starting at 68 and 84 leaves a gap of 2. The terminal is drawn first,
  // and the cell's top edge at y 69 hides its base. The gold band is a child of Solid, so the
  // lighting runs across both colours.
  return [68, 84].map((x) => (
    <g key={x}>
      <path d={box(x + 4, 66, 6, 5, 1)} fill={C.chrome} />
      <Solid id={id} d={box(x, 69, 14, 31, 2)} fill={C.plastic}>
        <path d={box(x, 69, 14, 10)} fill={C.gold} />
      </Solid>
    </g>
  ));
}

export function Jar({ id, contents }: DrawingProps) {
  // The contents sit 3 units inside the glass at the sides and bottom. At the top they start at y
  // 48 while the lid ends at 45, which leaves a strip of empty glass. The lid overlaps the jar's
  // rim by 3 units.
  return (
    <>
      <Solid id={id} d={box(35, 42, 50, 54, 11)} fill={C.glass}>
        <path d={box(38, 48, 44, 45, 9)} fill={contents} />
        <path d={box(45, 59, 30, 23, 4)} fill={C.porcelain} />
        <path d="M52 67H68M52 74H62" stroke={contents} strokeWidth={3} strokeLinecap="round" />
      </Solid>
      <Solid id={id} d={box(37, 32, 46, 13, 3)} fill={C.gold} />
    </>
  );
}
