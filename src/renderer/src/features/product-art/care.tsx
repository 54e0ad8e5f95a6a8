// Drawings of medicines and medical supplies.
import { C, lit, shade } from './colours';
import { box, type DrawingProps, oval, Solid } from './paint';

/**
 * Colours for the stripe and cross on a medicine box. Changing the number of entries reassigns the
 * colours of existing products.
 */
const BOX_COLOURS = [C.autoBlue, C.leaf, '#C9772B', '#6B5B95', '#2E8C95'] as const;

/**
 * Two rows of four, in the strip's own coordinates. The centres run from x = 8.5 to 41.5 and from
 * y = 7 to 17, which centres them on the 50 by 24 strip.
 */
const PILLS = [0, 1].flatMap((row) =>
  [0, 1, 2, 3].map((i) => oval(8.5 + 11 * i, 7 + 10 * row, 3.8)),
);

/** A medicine box, with a blister strip in front for tablets. */
export function Medicine({ id, recipe, seed }: DrawingProps) {
  // The seed comes from the name, so a product keeps its colour between renders. A seed of 12
  // gives 12 % 5 = 2, the third entry.
  const colour = BOX_COLOURS[seed % BOX_COLOURS.length] ?? C.leaf;
  return (
    <>
      <path d="M22 42L34 33H98L86 42Z" fill={lit(C.porcelain, 0.5)} />
      <path d="M86 42L98 33V76L86 88Z" fill={shade(C.porcelain, 0.3)} />
      <Solid id={id} d={box(22, 42, 64, 46)} fill={C.porcelain}>
        <path d={box(22, 72, 64, 16)} fill={colour} />
        <path d="M33 48h7v6h6v7h-6v6h-7v-6h-6v-7h6z" fill={colour} />
        <path
          d="M53 53H78M53 61H70"
          stroke={shade(C.porcelain, 0.35)}
          strokeWidth={3.4}
          strokeLinecap="round"
        />
      </Solid>
      {recipe.kind === 'tablets' && (
        <g transform="translate(52 78) rotate(-7)">
          <Solid id={id} d={box(0, 0, 50, 24, 3)} fill={C.chrome} />
          <path d={PILLS.join('')} fill={lit(colour, 0.75)} stroke={C.darkSteel} strokeWidth={1} />
        </g>
      )}
    </>
  );
}

/**
 * Drawn upright around the origin with the needle pointing down; the turn of 42 degrees then
 * swings the tip to the lower left, to about (26, 99).
 */
export function Syringe({ id }: DrawingProps) {
  return (
    <g transform="translate(60 62) rotate(42)">
      <path d="M0 30V50" stroke={C.darkSteel} strokeWidth={2} />
      <path d={box(-3, -44, 6, 26)} fill={C.autoSilver} />
      <path d={box(-11, -48, 22, 6, 2)} fill={C.autoBlue} />
      <Solid id={id} d="M-9-24H9V22L3 28V33H-3V28L-9 22Z" fill={C.glass}>
        <path d="M-7-4H7V21L2 26H-2L-7 21Z" fill="#7DB9CF" />
        <path d={box(-8, -9, 16, 5)} fill={C.plastic} />
      </Solid>
      <path d={box(-15, -27, 30, 5, 2)} fill={C.autoBlue} />
      <path d="M3 2H8M3 9H8M3 16H8" stroke={C.plastic} strokeWidth={1.4} />
    </g>
  );
}

/**
 * The metal tip is painted first, so that the body hides its upper end. The two dashed lines
 * suggest digits: at 16 units long, each has room for two dashes of 6.
 */
export function Thermometer({ id }: DrawingProps) {
  return (
    <g transform="translate(60 60) rotate(40)">
      <path d={box(-3, 24, 6, 24, 3)} fill={C.chrome} stroke={C.darkSteel} />
      <Solid
        id={id}
        d="M-11-42Q-11-48-5-48H5Q11-48 11-42V6Q11 14 5 28H-5Q-11 14-11 6Z"
        fill={C.porcelain}
      />
      <path d={box(-7, -30, 14, 28, 2)} fill="#A9C7B4" stroke={C.darkSteel} />
      <path d="M-3-24V-8M3-24V-8" stroke={C.plastic} strokeWidth={2.4} strokeDasharray="6 3" />
      <path d={oval(0, -39, 4)} fill={C.autoBlue} />
    </g>
  );
}

export function Nappies({ id }: DrawingProps) {
  // One base colour for the pack, its handle and the emblem, so a change here recolours all three
  // consistently.
  const wrapper = '#8CC3D6';
  return (
    <>
      <path d="M46 34Q60 18 74 34" fill="none" stroke={shade(wrapper, 0.2)} strokeWidth={5} />
      <Solid id={id} d="M26 38Q60 30 94 38Q98 66 95 92Q60 98 25 92Q22 66 26 38Z" fill={wrapper} />
      <path d={oval(60, 65, 22)} fill={C.porcelain} />
      <path
        d="M46 58H74Q74 66 67 68Q65 76 60 76T53 68Q46 66 46 58Z"
        fill={lit(wrapper, 0.2)}
        stroke={shade(wrapper, 0.25)}
        strokeWidth={1.6}
      />
    </>
  );
}
