// Drawings of hotel services.
import { C, lit, shade } from './colours';
import { box, type DrawingProps, Leaf, oval, Shine, Solid } from './paint';

export function Bell({ id, contents: metal }: DrawingProps) {
  // The stem runs from y 38 to 52, and both ends are hidden by parts drawn later: the knob reaches
  // down to 41 and the dome starts at 48. Moving either one without the stem could open a gap.
  return (
    <>
      <Solid id={id} d={box(26, 86, 68, 10, 4)} fill={C.plastic} />
      <path d={box(57, 38, 6, 14)} fill={shade(metal, 0.3)} />
      <Solid id={id} d={box(51, 33, 18, 8, 4)} fill={lit(metal, 0.2)} />
      <Solid id={id} d="M30 84C30 62 44 48 60 48S90 62 90 84Z" fill={metal} />
      <path d={box(27, 80, 66, 6, 3)} fill={shade(metal, 0.22)} />
      <Shine d="M38 76Q40 60 52 54Q46 62 45 76Z" opacity={0.55} />
    </>
  );
}

export function Bed({ id, contents }: DrawingProps) {
  // The mattress starts at y 56 and the blanket at 62, so a 6-unit strip of sheet stays visible.
  // The blanket and its turned-down edge are the only parts that take the recipe's colour.
  return (
    <>
      <Solid id={id} d="M18 92V44Q18 36 26 36H94Q102 36 102 44V92H95V84H25V92Z" fill={C.timber} />
      <path d={box(24, 56, 72, 16, 4)} fill={C.porcelain} />
      <Solid id={id} d={box(29, 46, 28, 16, 6)} fill={lit(C.porcelain, 0.5)} />
      <Solid id={id} d={box(63, 46, 28, 16, 6)} fill={lit(C.porcelain, 0.5)} />
      <Solid id={id} d="M20 68Q20 62 26 62H94Q100 62 100 68V86H20Z" fill={contents} />
      <path d={box(20, 66, 80, 6)} fill={lit(contents, 0.5)} />
    </>
  );
}

export function Key({ id, contents: metal }: DrawingProps) {
  // The ring and shaft are thick strokes that inherit the metal colour from their group. The
  // ring's outer edge reaches y 56.5 (40 + 13 + 3.5), so the shaft starts at 54 to overlap it. The
  // strap is drawn before the tag, which hides the strap's end.
  return (
    <g transform="rotate(-28 60 60)">
      <g fill="none" stroke={metal}>
        <path d={oval(44, 40, 13)} strokeWidth={7} />
        <path d="M44 54V96M44 80H56M44 92H59" strokeWidth={7} />
        <path d="M35 33Q38 29 43 28.5" stroke="#FFFFFF" strokeWidth={2} opacity={0.7} />
      </g>
      <path d="M47 30Q60 16 74 34" fill="none" stroke={C.darkSteel} strokeWidth={2.6} />
      <Solid id={id} d="M74 30L86 40V82Q86 86 82 86H66Q62 86 62 82V40Z" fill={C.berry} />
      <path d={oval(74, 40, 3)} fill={C.porcelain} />
      <path d={oval(74, 62, 8)} fill="none" stroke={C.porcelain} strokeWidth={2.4} />
    </g>
  );
}

/** A covered dish, for meals whose name does not say what the food is. */
export function Cloche({ id }: DrawingProps) {
  // All the colours are fixed, so the recipe does not affect the picture. The knob reaches y 44
  // and the dome, drawn over it, starts at 43, which leaves no gap between them.
  return (
    <>
      <Solid id={id} d={oval(60, 84, 44, 10)} fill={C.porcelain} />
      <path d={oval(60, 82, 36, 6.5)} fill={shade(C.porcelain, 0.2)} />
      <Solid id={id} d={oval(60, 38, 6)} fill={C.steel} />
      <Solid id={id} d="M26 80C26 56 42 43 60 43S94 56 94 80Q78 87 60 87T26 80Z" fill={C.steel} />
      <Shine d="M35 74Q37 58 50 51Q43 61 43 76Z" opacity={0.6} />
    </>
  );
}

export function Towels({ id, contents, recipe: { garnish } }: DrawingProps) {
  // Each towel is 17 units high and moves up by 17, so the tops fall at y 78, 61 and 44 with no
  // gaps. The middle one is also shifted 1 unit sideways. The ovals of the leaf garnish rest on
  // the top towel: the lower one ends at y 45, so they must move if the stack's height changes.
  return (
    <>
      {[0, 1, 2].map((i) => (
        <g key={i} transform={`translate(${i % 2} ${-17 * i})`}>
          <Solid id={id} d={box(24, 78, 72, 17, 8)} fill={i === 1 ? C.porcelain : contents} />
          <path
            d="M94 87H36"
            stroke={shade(i === 1 ? C.porcelain : contents, 0.25)}
            strokeWidth={1.8}
            strokeLinecap="round"
          />
        </g>
      ))}
      {garnish === 'leaf' && (
        <>
          <Solid id={id} d={oval(58, 39, 15, 6)} fill={C.darkSteel} />
          <Solid id={id} d={oval(59, 30, 10, 4.6)} fill={C.plastic} />
          <Leaf x={66} y={38} length={24} />
        </>
      )}
    </>
  );
}
