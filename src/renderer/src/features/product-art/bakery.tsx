// Drawings of pastries, biscuits and sweets.
import { C, lit, shade } from './colours';
import { box, type DrawingProps, oval, Solid } from './paint';

/**
 * The half ellipse painted first reaches y = 96, while the bagel over it ends at 91, so a darker
 * underside shows. The hole is two ovals: the inner one is smaller but 2 units lower, which leaves
 * more of the outer one visible at the top and gives the hole depth.
 */
export function Bagel({ id, contents: crust }: DrawingProps) {
  return (
    <>
      <path d="M23 70a37 26 0 0 0 74 0z" fill={shade(crust, 0.25)} />
      <Solid id={id} d={oval(60, 66, 38, 25)} fill={crust} />
      <path d={oval(60, 62, 13, 8)} fill={shade(crust, 0.25)} />
      <path d={oval(60, 64, 10, 5.4)} fill={shade(crust, 0.62)} />
      <path
        d="M33 62l3-2M42 51l3 1M55 47h3M69 48l3 1M81 55l2 2M86 68l-2 2M76 77l3-1M61 80h3M46 77l3 1M35 72l2 2M79 64l1 2"
        stroke={C.foam}
        strokeWidth={2.2}
        strokeLinecap="round"
      />
    </>
  );
}

/** The tips come first, so that the larger rolls overlap them. */
const CROISSANT_ROLLS = [
  { x: 26, y: 83, angle: -68, rx: 8, ry: 10 },
  { x: 94, y: 83, angle: 68, rx: 8, ry: 10 },
  { x: 32, y: 73, angle: -48, rx: 10, ry: 15 },
  { x: 88, y: 73, angle: 48, rx: 10, ry: 15 },
  { x: 44, y: 67, angle: -24, rx: 12, ry: 20 },
  { x: 76, y: 67, angle: 24, rx: 12, ry: 20 },
  { x: 60, y: 65, angle: 0, rx: 14, ry: 23 },
] as const;

/**
 * Each roll is drawn around the origin, then turned and moved into place, so its angle doesn't
 * affect its position. The x values double as React keys and must stay distinct.
 */
export function Croissant({ id, contents: crust }: DrawingProps) {
  return CROISSANT_ROLLS.map(({ x, y, angle, rx, ry }) => (
    <g key={x} transform={`translate(${x} ${y}) rotate(${angle})`}>
      <Solid id={id} d={oval(0, 0, rx, ry)} fill={crust} />
    </g>
  ));
}

/**
 * The stack is painted from the bottom up in steps of 9 units, so each biscuit covers part of the
 * one below. The single biscuit comes last and stands in front. Its chips are very short strokes
 * that the round caps turn into dots.
 */
export function Biscuits({ id, contents: dough }: DrawingProps) {
  return (
    <>
      {[88, 79, 70].map((y) => (
        <g key={y}>
          <Solid id={id} d={`M52 ${y - 6}v6a24 8 0 0 0 48 0v-6z`} fill={shade(dough, 0.14)} />
          <path d={oval(76, y - 6, 24, 8)} fill={lit(dough, 0.25)} />
        </g>
      ))}
      <Solid id={id} d={oval(45, 69, 26)} fill={dough} />
      <path
        d="M36 57h1M53 55v1M45 68l1 1M31 73v1M59 71h1M41 83h1M54 83v1"
        stroke={C.choc}
        strokeWidth={5.4}
        strokeLinecap="round"
      />
    </>
  );
}

/** Small round bakes, such as scones and macaroons. */
export function Bites({ id, contents: dough }: DrawingProps) {
  // The bake at the back comes first, so that the two in front overlap it. Each position string
  // serves as both key and translation.
  return (
    <>
      <Solid id={id} d={oval(60, 84, 43, 13)} fill={C.porcelain} />
      {['60 68', '42 85', '78 85'].map((position) => (
        <g key={position} transform={`translate(${position})`}>
          <Solid id={id} d="M-16 0C-19-32 19-32 16 0Q0 7-16 0Z" fill={lit(dough, 0.2)}>
            <path d="M-15-13C-9-28 9-28 15-13Q0-7-15-13Z" fill={shade(dough, 0.12)} />
          </Solid>
        </g>
      ))}
    </>
  );
}

export function Tart({ id, contents: crust }: DrawingProps) {
  // Used twice: once for the filling with a plain edge, then for the fluted crust. There,
  // zero-length dashes with round caps become dots 8 units wide, set 8.1 apart.
  const rim = oval(60, 68, 37, 15);
  return (
    <>
      <Solid id={id} d="M21 68L26 84a34 13 0 0 0 68 0L99 68Z" fill={shade(crust, 0.12)} />
      <path d={rim} fill="#F0D077" stroke={crust} strokeWidth={5} />
      <path
        d={rim}
        fill="none"
        stroke={crust}
        strokeWidth={8}
        strokeLinecap="round"
        strokeDasharray="0 8.1"
      />
      <path d="M41 66h4M58 61h4M54 74h4M74 69h4" stroke={C.autoRed} strokeWidth={3.4} />
      <path d="M51 65l2 1M65 68l2-1M72 63h2M44 72h2" stroke={C.leaf} strokeWidth={2.4} />
    </>
  );
}

/**
 * Nine squares in one path. They are 11 wide at a spacing of 13, which leaves grooves of 2 units;
 * the columns start at 41, 54 and 67 and end at 78, 3 units inside the bar's edges.
 */
const CHOCOLATE_SQUARES = [0, 1, 2]
  .flatMap((column) => [0, 1, 2].map((row) => box(41 + 13 * column, 24 + 13 * row, 11, 11, 1.5)))
  .join('');

/**
 * Drawn upright and tilted as a whole. Foil and wrapper come after the squares and hide most of
 * the bottom row.
 */
export function ChocolateBar({ id, contents }: DrawingProps) {
  return (
    <g transform="rotate(14 60 60)">
      <path d={box(38, 21, 43, 60, 3)} fill={contents} />
      <path d={CHOCOLATE_SQUARES} fill={C.coffee} />
      <path d="M35 50L46 56L55 51L66 57L75 52L84 55L82 66H37Z" fill={C.chrome} />
      <Solid id={id} d={box(36, 61, 47, 35, 2)} fill={C.autoRed}>
        <path d={oval(59.5, 78, 15, 8)} fill={C.gold} />
      </Solid>
    </g>
  );
}
