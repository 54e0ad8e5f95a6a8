// Drawings of jewellery. The recipe's first colour is the metal; a second one adds a stone.
import { C, lit, mix, shade } from './colours';
import { box, type DrawingProps, oval, Shine, Solid } from './paint';

function Gem({ x, y, colour }: { x: number; y: number; colour: string }) {
  // The stone is drawn around the origin, 28 units wide and 24 high, so x and y give its centre.
  // The facets are translucent and let the base colour show through.
  return (
    <g transform={`translate(${x} ${y})`}>
      <path d="M-14-5L-8-12H8L14-5L0 12Z" fill={colour} />
      <path d="M-14-5L-8-12L-5-5L0 12ZM5-5L8-12H-8L0-5Z" fill={lit(colour, 0.5)} opacity={0.7} />
      <path d="M5-5H14L0 12Z" fill={shade(colour, 0.25)} opacity={0.6} />
    </g>
  );
}

export function Ring({ id, contents: metal, recipe: { bands } }: DrawingProps) {
  // This is undefined when the recipe has a single band, and the ring is then drawn plain, with a
  // thicker hoop.
  const stone = bands[1];
  // The metal and the lighting are two strokes along this same outline. Solid cannot do this,
  // because it fills its shape and would close the hoop.
  const hoop = oval(60, 68, 24);
  // The inner line follows the hoop's thickness: with a stone, the stroke of 7 has its inner edge
  // at 20.5 and the line is at 21; without one, the stroke of 9 ends at 19.5 and the line is at
  // 20.
  return (
    <>
      <g fill="none" strokeWidth={stone ? 7 : 9}>
        <path d={hoop} stroke={metal} />
        <path d={hoop} stroke={`url(#${id}-light)`} />
        <path d={oval(60, 68, stone ? 21 : 20)} stroke={shade(metal, 0.35)} strokeWidth={2} />
        <path
          d="M40 55A24 24 0 0 1 54 44.8"
          stroke="#FFFFFF"
          strokeWidth={2.6}
          strokeLinecap="round"
          opacity={0.8}
        />
      </g>
      {stone && (
        <>
          <path d="M48 32L53 47H67L72 32L66 42H54Z" fill={shade(metal, 0.2)} />
          <Gem x={60} y={32} colour={stone} />
        </>
      )}
    </>
  );
}

/**
 * The path starts and ends at its lowest point, (60, 80), where the pendant's loop hangs. Moving
 * that point means moving the loop and the stone too.
 */
const NECKLACE = 'M60 80C36 74 18 48 28 30C36 18 84 18 92 30C102 48 84 74 60 80Z';

export function Necklace({ contents: metal, recipe: { bands } }: DrawingProps) {
  // Zero-length dashes with round caps become dots as wide as the stroke, so beads of 6.4 spaced
  // 7.4 apart leave gaps of 1. Without the round caps they would vanish. The highlights use the
  // same dash pattern, which centres one on each bead.
  return (
    <>
      <g fill="none" strokeLinecap="round">
        <path d={NECKLACE} stroke={shade(metal, 0.35)} strokeWidth={3} />
        <path d={NECKLACE} stroke={metal} strokeWidth={6.4} strokeDasharray="0 7.4" />
        <path d={NECKLACE} stroke={lit(metal, 0.7)} strokeWidth={2.2} strokeDasharray="0 7.4" />
      </g>
      {bands[1] && (
        <>
          <path d={oval(60, 82, 4)} fill="none" stroke={metal} strokeWidth={2.6} />
          <Gem x={60} y={96} colour={bands[1]} />
        </>
      )}
    </>
  );
}

export function Coin({ id, contents: metal }: DrawingProps) {
  // The lying coin is drawn first so that the upright one overlaps it. Its side has a flat top at
  // y 86, which the lighter oval covers.
  return (
    <>
      <Solid id={id} d="M50 86V92a24 6 0 0 0 48 0V86Z" fill={shade(metal, 0.15)} />
      <path d={oval(74, 86, 24, 6)} fill={lit(metal, 0.35)} />
      <Solid id={id} d={oval(52, 60, 31)} fill={metal} />
      <path
        d={oval(52, 60, 25)}
        fill={lit(metal, 0.16)}
        stroke={shade(metal, 0.28)}
        strokeWidth={2}
      />
      <path
        d="M52 43L57 54L69 55L60 63L63 75L52 69L41 75L44 63L35 55L47 54Z"
        fill={shade(metal, 0.24)}
      />
      <Shine d="M31 46Q38 34 50 32Q38 38 34 48Z" opacity={0.7} />
    </>
  );
}

export function GiftBox({ id, contents }: DrawingProps) {
  // One shared colour keeps the two ribbon strips and the bow matching.
  const ribbon = mix(C.gold, C.porcelain, 0.3);
  // The lid hides the body's ribbon, so the strip is drawn again on top of it. The dark band spans
  // y 55 to 60 and the lid ends at 57, which leaves a 3-unit shadow beneath the lid.
  return (
    <>
      <Solid id={id} d={box(32, 54, 56, 41, 2)} fill={contents} />
      <path d={box(55, 54, 10, 41)} fill={ribbon} />
      <path d={box(28, 55, 64, 5)} fill={shade(contents, 0.4)} />
      <Solid id={id} d={box(28, 43, 64, 14, 2)} fill={lit(contents, 0.1)} />
      <path d={box(55, 43, 10, 14)} fill={ribbon} />
      <path
        d="M60 42C48 24 34 28 40 36Q46 42 60 42C72 24 86 28 80 36Q74 42 60 42Z"
        fill="none"
        stroke={ribbon}
        strokeWidth={4.4}
        strokeLinejoin="round"
      />
    </>
  );
}
