// Drawings of fruit.
import { C, shade } from './colours';
import { type DrawingProps, Leaf, oval, pair, Shine, Solid, STALK } from './paint';

/**
 * Every part is placed around the origin, as pair requires. Both copies can share one id because
 * Solid only refers to the gradient by that id and does not define it.
 */
export const Apples = pair(({ id, contents }) => (
  <>
    <Solid
      id={id}
      d="M0-17C-7-23-25-21-26-2C-27 14-14 26-6 26Q-3 26 0 24Q3 26 6 26C14 26 27 14 26-2C25-21 7-23 0-17Z"
      fill={contents}
    />
    <path d="M-9-14Q0-9 9-14Q3-18 0-17Q-3-18-9-14Z" fill={shade(contents, 0.3)} />
    <path d="M0-13Q0-24 4-28" fill="none" stroke={STALK} strokeWidth={3} strokeLinecap="round" />
    <Leaf x={2} y={-19} length={18} />
    <Shine d={oval(-12, -6, 4, 7)} opacity={0.35} />
  </>
));

export const Citrus = pair(({ id, contents }) => (
  <>
    <Solid id={id} d={oval(0, 1, 25)} fill={contents} />
    <path d={oval(1, -20, 3, 1.8)} fill={STALK} />
    <Leaf x={2} y={-21} length={16} />
    <Shine d={oval(-11, -9, 5, 6)} opacity={0.35} />
  </>
));

/**
 * The tilt is inside the item, so each lemon turns about its own centre before pair moves it into
 * place.
 */
export const Lemons = pair(({ id, contents }) => (
  <g transform="rotate(-24)">
    <Solid
      id={id}
      d="M-32 1Q-29-3-26-5C-18-24 18-24 26-5Q29-3 32 1Q29 5 26 7C18 25-18 25-26 7Q-29 5-32 1Z"
      fill={contents}
    />
    <Shine d={oval(-9, -9, 6, 3.6)} opacity={0.4} />
  </g>
));

/**
 * These are absolute positions, so they must change together with the berry's outline. Round caps
 * at width 2 stretch each 2-unit line into a pill 4 units long.
 */
const SEEDS =
  'M-10-8v2M0-9v2M10-8v2M-13 1v2M-5 1v2M5 1v2M13 1v2M-8 10v2M0 10v2M8 10v2M-3 18v2M4 18v2';

export const Strawberries = pair(({ id, contents }) => (
  <>
    <Solid
      id={id}
      d="M0-17C14-22 25-14 22 0C18 14 8 25 0 27C-8 25-18 14-22 0C-25-14-14-22 0-17Z"
      fill={contents}
    />
    <path d={SEEDS} stroke={C.gold} strokeWidth={2} strokeLinecap="round" />
    <path
      d="M0-26L3-20L15-23L10-16L14-10L4-13L0-7L-4-13L-14-10L-10-16L-15-23L-3-20Z"
      fill={C.leaf}
    />
  </>
));

export function Watermelon({ id, contents }: DrawingProps) {
  // Each horizontal radius is half its chord, for example 44 for the cut from 16 to 104, so the
  // three arcs are exact half ellipses below y 52. Change a chord and its radius together.
  return (
    <g transform="rotate(-10 60 66)">
      <Solid id={id} d="M16 52H104A44 42 0 0 1 16 52Z" fill={C.leaf} />
      <path d="M21 52H99A39 37 0 0 1 21 52Z" fill="#E4EDBE" />
      <path d="M25 52H95A35 33 0 0 1 25 52Z" fill={contents} />
      <path
        d="M40 59v3M53 62v3M67 62v3M80 59v3M47 70v3M60 73v3M73 70v3"
        stroke={C.espresso}
        strokeWidth={3}
        strokeLinecap="round"
      />
    </g>
  );
}

export function Bananas({ id, contents }: DrawingProps) {
  // The bananas all turn about the stem at (82, 34). Later ones cover earlier ones, and the shade
  // amount falls from 0.14 through 0.07 to 0, so the front one is the purest colour. The crown
  // comes last to hide the joins.
  return (
    <g transform="translate(82 34)">
      {[24, 3, -18].map((angle, i) => (
        <g key={angle} transform={`rotate(${angle})`}>
          <Solid
            id={id}
            d="M4-2C10 30-8 62-44 67Q-51 67-51 61Q-50 57-44 55C-24 47-12 28-10 0Z"
            fill={shade(contents, 0.14 - 0.07 * i)}
          />
          <path d="M-46 66Q-53 67-51 60Q-48 61-46 66Z" fill={STALK} />
          <path
            d="M-3 3C0 30-14 51-42 60"
            fill="none"
            stroke={shade(contents, 0.22)}
            strokeWidth={1.6}
          />
        </g>
      ))}
      <path d="M-10 4Q-8-6-6-14L4-13Q4-4 7 4Q-2 9-10 4Z" fill="#A59A45" />
      <path d="M-6-12L-6-16L5-15L4-11Z" fill={STALK} />
    </g>
  );
}

/**
 * Subtracting (count - 1) / 2 centres each row on x 60: four berries sit at 36, 52, 68 and 84, and
 * three at 44, 60 and 76. flatMap removes only the row level, so the [x, y] pairs stay whole.
 */
const BUNCH = [4, 3, 2, 1].flatMap((count, row) =>
  Array.from(
    { length: count },
    (_, i) => [60 + 16 * (i - (count - 1) / 2), 46 + 14 * row] as const,
  ),
);

export function Berries({ contents }: DrawingProps) {
  // Each oval starts with an absolute move and closes itself, so the ten can be joined into one
  // path. They all wind the same way, which keeps the overlaps filled.
  return (
    <>
      <path
        d="M60 42V24M60 30L50 26"
        fill="none"
        stroke={STALK}
        strokeWidth={3.4}
        strokeLinecap="round"
      />
      <Leaf x={61} y={36} length={30} />
      <path
        d={BUNCH.map(([x, y]) => oval(x, y, 9.4)).join('')}
        fill={contents}
        stroke={shade(contents, 0.3)}
        strokeWidth={1.8}
      />
      <Shine d={BUNCH.map(([x, y]) => oval(x - 3, y - 3, 2.2)).join('')} opacity={0.5} />
    </>
  );
}
