// Drawings of vegetables and eggs.
import { C, lit, shade } from './colours';
import { type DrawingProps, oval, pair, Shine, Solid, STALK } from './paint';

/**
 * Drawn around 0 0 without a transform of its own; placing it is left to `pair`. The star of
 * leaves follows the stalk to cover its lower end, and its stroke in the same colour rounds off
 * the points.
 */
export const Tomatoes = pair(({ id, contents }) => (
  <>
    <Solid
      id={id}
      d="M0-17C-9-22-27-18-27 2C-27 18-13 25 0 25S27 18 27 2C27-18 9-22 0-17Z"
      fill={contents}
    />
    <path d="M0-16Q1-24 6-30" fill="none" stroke={C.leaf} strokeWidth={3.4} strokeLinecap="round" />
    <path
      d="M0-19L-12-23L-8-16L-19-10L-6-12L-2-2L3-12L17-9L8-16L13-23Z"
      fill={C.leaf}
      stroke={C.leaf}
      strokeWidth={1.6}
      strokeLinejoin="round"
    />
    <Shine d={oval(-14, -1, 3.5, 6)} opacity={0.35} />
  </>
));

/**
 * Also drawn around 0 0 for `pair`. The outline dips in at the top and bottom centre to suggest
 * lobes, and the two darker grooves continue them. The cap hides the upper dip, and the stalk is
 * painted over the cap.
 */
export const Peppers = pair(({ id, contents }) => (
  <>
    <Solid
      id={id}
      d="M0-15C-5-22-26-22-27-4C-27 10-20 25-11 26Q-5 27 0 23Q5 27 11 26C20 25 27 10 27-4C26-22 5-22 0-15Z"
      fill={contents}
    />
    <path
      d="M-7-13Q-14 4-6 22M7-13Q14 4 6 22"
      fill="none"
      stroke={shade(contents, 0.25)}
      strokeWidth={2}
      strokeLinecap="round"
    />
    <path d="M-11-17Q0-24 11-17Q4-11 0-12Q-4-11-11-17Z" fill={C.leaf} />
    <path d="M0-16Q-1-24 4-30" fill="none" stroke={C.leaf} strokeWidth={5} strokeLinecap="round" />
  </>
));

/**
 * Outline of the whole avocado and of the layers in the cut half. The origin lies inside the
 * shape, so a plain `scale` shrinks it evenly towards the middle.
 */
const PEAR = 'M0-34C9-34 12-24 17-10C25 8 20 30 0 30S-25 8-17-10C-12-24-9-34 0-34Z';

export function Avocado({ id, contents }: DrawingProps) {
  // The cut half is painted second, in front of the whole fruit. Its layers are one outline at
  // full size, 0.9 and 0.76: the first step leaves about 3 units of dark skin at top and bottom.
  // The stone ends at 10 + 11.5 = 21.5, just inside the innermost layer, which ends at 23.8.
  return (
    <>
      <g transform="translate(80 63) rotate(14)">
        <Solid id={id} d={PEAR} fill={contents} />
        <path d={oval(0, -33, 3, 2)} fill={STALK} />
      </g>
      <g transform="translate(46 65) rotate(-10)">
        <path d={PEAR} fill={shade(contents, 0.2)} />
        <path d={PEAR} transform="scale(0.9)" fill="#B9C65C" />
        <path d={PEAR} transform="translate(0 1) scale(0.76)" fill="#EDE9A6" />
        <Solid id={id} d={oval(0, 10, 11.5)} fill="#8A552C" />
        <Shine d={oval(-4, 5, 2.6, 3.4)} opacity={0.5} />
      </g>
    </>
  );
}

/**
 * The three skin lines start together at the neck and meet again near y 24, just above the roots
 * at 25. That convergence gives the bulb its round look, so move their ends along with the
 * outline.
 */
export const Onions = pair(({ id, contents }) => (
  <>
    <Solid
      id={id}
      d="M2-32Q3-21 11-17C24-12 28-4 27 5C25 19 12 25 0 25S-25 19-27 5C-28-4-24-12-11-17Q-3-21-4-31Z"
      fill={contents}
    />
    <path
      d="M-2-24C-22-8-20 12-4 24M0-24C-5-6-5 10 0 24M2-24C20-8 20 12 5 24"
      fill="none"
      stroke={shade(contents, 0.22)}
      strokeWidth={1.6}
    />
    <path d="M-5 25L-6 28M0 25V29M5 25L6 28" stroke={STALK} strokeWidth={1.6} />
  </>
));

export function Cucumbers({ id, contents }: DrawingProps) {
  // The index shifts the second cucumber 10 to the right: the first sits at 54 76 and the second
  // at 64 58, painted on top. The dash pattern breaks the two long lines into streaks of 7 with
  // gaps of 4.
  return [72, 54].map((y, i) => (
    <g key={y} transform={`translate(${54 + 10 * i} ${y + 4}) rotate(-16)`}>
      <Solid
        id={id}
        d="M-42-2Q-42-12-30-12Q0-7 30-12Q42-12 42-1Q42 10 30 11Q0 15-30 11Q-42 10-42-2Z"
        fill={contents}
      />
      <path
        d="M-32-5Q0-1 32-5M-32 4Q0 8 32 4"
        fill="none"
        stroke={lit(contents, 0.35)}
        strokeWidth={1.8}
        strokeDasharray="7 4"
      />
      <path d={oval(41, -1, 3, 4)} fill={lit(contents, 0.5)} />
    </g>
  ));
}

export function Greens({ contents }: DrawingProps) {
  // Leaves share a base at the group's origin and fan out from there. The list goes from the
  // outermost pair to the innermost, so later leaves overlap earlier ones, and the first two are
  // scaled to 0.84. Left leaves have even indexes and get lighter towards the middle, by 0, 0.08
  // and 0.16. The band is painted last to hide where the leaves meet the stems.
  return (
    <g transform="translate(60 82)">
      <path
        d="M-9 14L-3-8M-3 15L0-8M4 15L1-8M10 13L4-8"
        stroke={lit(contents, 0.45)}
        strokeWidth={5}
        strokeLinecap="round"
      />
      {[-62, 62, -36, 36, -13, 14].map((angle, i) => (
        <g key={angle} transform={`rotate(${angle}) scale(${i < 2 ? 0.84 : 1})`}>
          <path
            d="M0 2C-9-4-17-14-16-28Q-19-36-12-44Q-8-56 0-58Q8-56 12-44Q19-36 16-28C17-14 9-4 0 2Z"
            fill={i % 2 ? shade(contents, 0.24 - 0.05 * i) : lit(contents, 0.04 * i)}
          />
          <path
            d="M0 0V-50M0-14L-9-24M0-14L9-24M0-28L-8-37M0-28L8-37"
            fill="none"
            stroke={lit(contents, 0.5)}
            strokeWidth={1.8}
            strokeLinecap="round"
          />
        </g>
      ))}
      <path d="M-9-1Q0 4 9-1L8 5Q0 9-8 5Z" fill={C.berry} />
    </g>
  );
}

export function Roots({ id, contents }: DrawingProps) {
  // Read from the right, the transforms lift the root by 34, so that its tip lands on the origin,
  // then turn it and move that tip to 60 96. The three roots thus fan out from one point. The
  // upright one is last in the list to lie in front.
  return [-20, 20, 0].map((angle) => (
    <g key={angle} transform={`translate(60 96) rotate(${angle}) translate(0 -34)`}>
      <path
        d="M0-20Q-4-34-11-38M0-20Q-1-36 0-44M0-20Q4-34 11-38"
        fill="none"
        stroke={C.leaf}
        strokeWidth={4.4}
        strokeLinecap="round"
      />
      <Solid
        id={id}
        d="M-10-16Q-9-23 0-23T10-16Q9 12 1 33Q0 35-1 33Q-9 12-10-16Z"
        fill={contents}
      />
      <path
        d="M-9-9H-2M3 0H8M-7 8H-2"
        stroke={shade(contents, 0.25)}
        strokeWidth={1.8}
        strokeLinecap="round"
      />
    </g>
  ));
}

export function Tubers({ id, contents }: DrawingProps) {
  // Painted back to front, with less shading on the nearer ones: 0.14, 0.05, then the plain
  // colour. The small marks form one path in the coordinates of the whole drawing, so moving a
  // potato means moving its marks too.
  return (
    <>
      <Solid
        id={id}
        d="M40 64C38 48 52 40 64 42S84 52 80 66S44 78 40 64Z"
        fill={shade(contents, 0.14)}
      />
      <Solid
        id={id}
        d="M62 80C62 66 76 60 88 64S102 80 96 88S64 98 62 80Z"
        fill={shade(contents, 0.05)}
      />
      <Solid id={id} d="M20 80C18 66 34 58 48 61S70 74 66 86S24 98 20 80Z" fill={contents} />
      <path
        d="M32 76l5 1M50 70l4-1M46 86l5 0M78 74l4 1M84 86l4-1M58 52l4 1"
        stroke={shade(contents, 0.34)}
        strokeWidth={2.4}
        strokeLinecap="round"
      />
    </>
  );
}

export function Eggs({ id, contents }: DrawingProps) {
  // The back of the box comes first, then the eggs, then the front. An egg is 24 wide and the
  // centres are 26 apart, which leaves a gap of 2. Eggs reach down to y 76, while the front edge
  // dips only to about 72, so their lower ends stay hidden.
  return (
    <>
      <path d="M26 40Q27 35 32 35H88Q93 35 94 40L100 66H20Z" fill={shade('#A9ADA4', 0.2)} />
      <path d="M31 42H89L94 64H26Z" fill={shade('#A9ADA4', 0.34)} />
      {[34, 60, 86].map((x, i) => (
        <Solid
          key={x}
          id={id}
          d={`M${x} 44C${x + 8} 44 ${x + 12} 56 ${x + 12} 64A12 12 0 0 1 ${x - 12} 64C${x - 12} 56 ${x - 8} 44 ${x} 44Z`}
          fill={i === 1 ? lit(contents, 0.3) : contents}
        />
      ))}
      <Solid
        id={id}
        d="M18 63C22 75 44 75 47 65C50 75 70 75 73 65C76 75 98 75 102 63L96 89Q95 94 90 94H30Q25 94 24 89Z"
        fill="#A9ADA4"
      />
    </>
  );
}

/**
 * Used for both the closed pod and the open one, which differ only in transform and paint.
 */
const POD = 'M-44-4Q0-24 44-8Q34 16 0 16T-44-4Z';

export function Peas({ id, contents }: DrawingProps) {
  // The open pod gets a dark inside and a thick outline in the plain colour as its rim. The peas
  // are 16 apart with a radius of 8.2, so neighbours overlap by 0.4 and no gap shows between them.
  return (
    <>
      <g transform="translate(60 55) rotate(-24) scale(0.9)">
        <Solid id={id} d={POD} fill={shade(contents, 0.1)} />
        <path d="M42-8Q49-10 50-18" fill="none" stroke={C.leaf} strokeWidth={4} />
      </g>
      <g transform="translate(61 78) rotate(-8)">
        <path d={POD} fill={shade(contents, 0.42)} stroke={contents} strokeWidth={4} />
        {[-24, -8, 8, 24].map((x) => (
          <Solid key={x} id={id} d={oval(x, 0, 8.2)} fill={lit(contents, 0.22)} />
        ))}
      </g>
    </>
  );
}
