// Drawings for the car wash: vehicles and car-care products.
import { C, lit, shade } from './colours';
import { box, type DrawingProps, oval, Shine, Solid } from './paint';

/**
 * Both the order and the length matter, because paintOf turns a seed into an index. Adding a sixth
 * colour would move seed 7 from index 2 to index 1.
 */
const PAINTS = [C.autoBlue, C.autoRed, C.autoSilver, '#4C6B58', '#2F3A45'] as const;

/**
 * The same seed gives the same paint each time: seed 7 gives 7 % 5 = 2, the silver. A negative or
 * fractional seed can miss the list, and then the fallback supplies blue.
 */
const paintOf = (seed: number) => PAINTS[seed % PAINTS.length] ?? C.autoBlue;

/**
 * Each row is centre x, centre y and radius, running from left to right over the roof. The largest
 * bubbles are near the top, at y 38 to 45.
 */
const SUDS = [
  [30, 58, 6],
  [40, 45, 7.5],
  [51, 39, 8],
  [63, 38, 7],
  [73, 42, 7.5],
  [83, 50, 5.5],
  [90, 59, 4.5],
] as const;

/**
 * The star is centred on the origin and reaches 11 units each way, so a scale shrinks it in place
 * before the translation moves it. At scale 0.5 it reaches 5.5 units.
 */
const STAR = 'M0-11Q1-1 11 0Q1 1 0 11Q-1 1-11 0Q-1-1 0-11Z';

/** The "foam" garnish adds suds, for washes; "shine" adds sparkles, for polishing. */
export function Car({ seed, recipe: { garnish } }: DrawingProps) {
  // The paint depends on the seed alone, so the colour in the recipe's bands has no effect on the
  // car.
  const paint = paintOf(seed);
  // The wheels come after the body so that they overlap its lower edge, and the garnish comes last
  // so that it lies on top. A recipe has one garnish at most, so suds and sparkles cannot appear
  // together; other values add nothing.
  return (
    <>
      <path
        d="M24 86Q20 86 20 82V76C20 68 24 63 30 61L38 48Q42 42 49 42H69Q77 42 81 48L90 61C96 63 100 68 100 76V82Q100 86 96 86Z"
        fill={paint}
      />
      <path d="M20 76V82Q20 86 24 86H96Q100 86 100 82V76Z" fill={shade(paint, 0.25)} />
      <path d="M43 48H63Q70 48 76 61H32L38 52Q40 48 43 48Z" fill={lit('#9FC7E4', 0.25)} />
      <Shine d={box(24, 66, 72, 2.4, 1.2)} opacity={0.25} />
      <path d={box(21, 71, 10, 6, 3)} fill={lit(C.gold, 0.35)} />
      <path d={box(90, 71, 9, 6, 3)} fill="#D9584F" />
      {[38, 82].map((x) => (
        <g key={x}>
          <path d={oval(x, 86, 9)} fill="#1E262E" />
          <path d={oval(x, 86, 4)} fill={C.chrome} />
        </g>
      ))}
      {garnish === 'foam' && (
        <>
          <path
            d={SUDS.map(([x, y, r]) => oval(x, y, r)).join('')}
            fill="#F4FAFC"
            stroke="#B5D3DF"
            strokeWidth={1.2}
          />
          <path
            d={oval(28, 36, 3) + oval(88, 36, 3.6) + oval(97, 46, 2.2) + oval(60, 24, 2.6)}
            fill="#D8ECF3"
            stroke="#9CC4D4"
          />
        </>
      )}
      {garnish === 'shine' && (
        <g fill={C.gold}>
          <path d={STAR} transform="translate(92 40)" />
          <path d={STAR} transform="translate(29 42) scale(0.7)" />
          <path d={STAR} transform="translate(78 28) scale(0.5)" />
        </g>
      )}
    </>
  );
}

export function Motorcycle({ id, seed }: DrawingProps) {
  // This uses the same lookup as Car, so equal seeds give a car and a motorcycle the same paint.
  const paint = paintOf(seed);
  // The wheels are unfilled rings: a radius of 14 with a stroke of 6 covers 11 to 17 units from
  // the hub, so the tyres reach down to y 97. The frame lines end at the hubs, (32, 80) and (88,
  // 80), and must follow if the wheels move.
  return (
    <>
      {[32, 88].map((x) => (
        <g key={x} fill="none">
          <path d={oval(x, 80, 14)} stroke={C.plastic} strokeWidth={6} />
          <path d={oval(x, 80, 9.5)} stroke={C.chrome} strokeWidth={2} />
          <path d={oval(x, 80, 2)} stroke={C.chrome} strokeWidth={3} />
        </g>
      ))}
      <path
        d="M32 80L46 42L38 38M44 48L34 45M88 80L66 74M60 86H92"
        fill="none"
        stroke={C.autoSilver}
        strokeWidth={4.5}
        strokeLinecap="round"
        strokeLinejoin="round"
      />
      <Solid id={id} d={box(48, 62, 24, 24, 5)} fill={C.darkSteel} />
      <path d="M50 68H70M50 74H70M50 80H70" stroke={C.chrome} strokeWidth={1.6} />
      <Solid id={id} d="M44 60Q44 46 58 46Q68 46 72 58L70 64H48Z" fill={paint} />
      <path d="M68 56Q80 58 96 50Q98 58 90 62L70 64Z" fill={C.plastic} />
      <path d={oval(40, 50, 5)} fill={lit(C.gold, 0.4)} stroke={C.darkSteel} strokeWidth={2} />
    </>
  );
}

export function Canister({ id }: DrawingProps) {
  // The handle opening is a second subpath that winds against the outer outline, so the default
  // fill rule leaves it empty. Drawing it in the same direction would fill it in. Solid reuses the
  // path for the lighting, so the gradient leaves the opening clear too.
  return (
    <>
      <Solid id={id} d={box(38, 20, 16, 12, 3)} fill={C.plastic} />
      <Solid
        id={id}
        d="M36 32H56L64 28H80Q88 28 88 36V88Q88 95 81 95H39Q32 95 32 88V40Q32 34 36 32ZM66 36V54H78V38Q78 36 76 36Z"
        fill={C.autoRed}
      />
      <path d={box(32, 62, 56, 24)} fill={C.porcelain} />
      <path d="M60 64Q68 75 64 80T56 80T60 64Z" fill={C.caramel} />
    </>
  );
}

export function Cloth({ id }: DrawingProps) {
  // All the fabric tones derive from this one colour, and the recipe's own colour is not used.
  const cloth = '#4F93B8';
  // The lower layer is drawn first so that the upper one overlaps its top edge. The dashed
  // stitching repeats the upper edge about 6 units further down, so the two curves should be
  // changed together.
  return (
    <>
      <Solid
        id={id}
        d="M24 78Q42 70 60 77T98 74L94 92Q76 98 60 94T26 95Z"
        fill={shade(cloth, 0.15)}
      />
      <Solid id={id} d="M30 50Q46 42 62 48T92 46L98 76Q80 84 62 79T22 82Z" fill={cloth} />
      <path
        d="M29 56Q46 48 62 54T93 52"
        fill="none"
        stroke={lit(cloth, 0.6)}
        strokeWidth={2}
        strokeDasharray="4 3"
      />
      <path
        d="M44 58L40 74M62 60L64 74M80 57L86 72"
        stroke={shade(cloth, 0.2)}
        strokeWidth={2}
        strokeLinecap="round"
      />
    </>
  );
}

export function Wipers() {
  // React accepts an array of keyed elements as a result, so no wrapper is needed. Each blade is
  // drawn around the origin and tilted there, then moved to (60, 50) or (60, 72), which keeps the
  // two parallel.
  return [0, 22].map((y) => (
    <g key={y} transform={`translate(60 ${50 + y}) rotate(-20)`} fill="none" strokeLinecap="round">
      <path d="M-46 8Q0 2 46 8" stroke={C.plastic} strokeWidth={5} />
      <path d="M-30 5Q0-10 30 5" stroke={C.autoSilver} strokeWidth={4} />
      <path d={box(-6, -8, 12, 8, 2)} fill={C.autoSilver} />
    </g>
  ));
}

export function Freshener({ id }: DrawingProps) {
  // The cord comes first, so the body hides its lower end from y 36 down to 44. The T command
  // mirrors the previous control point, which turns one curve into a closed loop. The hole is a
  // painted dot, not an opening.
  return (
    <>
      <path d="M60 44Q48 14 60 12T60 44" fill="none" stroke={C.autoSilver} strokeWidth={2.4} />
      <Solid
        id={id}
        d="M60 36C64 46 86 58 86 74A26 23 0 0 1 34 74C34 58 56 46 60 36Z"
        fill={C.leaf}
      />
      <path d={oval(60, 45, 2.6)} fill={C.porcelain} />
      <path
        d="M45 70Q52 63 60 70T75 70M45 80Q52 73 60 80T75 80"
        fill="none"
        stroke={C.porcelain}
        strokeWidth={3.4}
        strokeLinecap="round"
      />
    </>
  );
}
