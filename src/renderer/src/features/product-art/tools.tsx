// Drawings of tools and fittings. Most are drawn upright and then rotated.
import type { ReactNode } from 'react';
import { C, lit, shade } from './colours';
import { box, type DrawingProps, oval, Shine, Solid } from './paint';

/**
 * Shared by the screwdriver, the saw and the spirit level, which also shade it for their darker
 * details.
 */
const GRIP = '#C9542E';

/**
 * SVG applies the rightmost transform first: the children turn about their own origin and are then
 * moved to 60 60. They must therefore be drawn around 0 0, with negative coordinates to the left
 * and above.
 */
function Tilted({ angle, children }: { angle: number; children: ReactNode }) {
  return <g transform={`translate(60 60) rotate(${angle})`}>{children}</g>;
}

export function Tool({ id }: DrawingProps) {
  // Unlike the drawings in `Tilted`, this one uses coordinates around 60 60. The scale keeps that
  // point in place, since 60 * 0.84 + 9.6 = 60, so the rotation still turns about the centre. The
  // outer translate then lowers the result by 5.
  return (
    <g transform="translate(0 5) rotate(-32 60 60) translate(9.6 9.6) scale(0.84)">
      <Solid id={id} d={box(54, 30, 12, 60, 5)} fill={C.steel} />
      <Solid id={id} d="M50 24H55V33H65V24H70V36a10 10 0 0 1-20 0z" fill={C.steel} />
      <Solid id={id} d={box(54, 54, 12, 40, 5)} fill={C.plastic} />
    </g>
  );
}

export function Hammer({ id }: DrawingProps) {
  // Scales about 60 60 in the same way as `Tool`. The head is painted after the handle and the
  // claw, so it covers the places where they join.
  return (
    <g transform="rotate(-18 60 60) translate(9.6 9.6) scale(0.84)">
      <Solid id={id} d={box(55, 44, 11, 56, 5)} fill={C.plastic} />
      <path d="M40 28C30 32 26 44 30 56C34 48 38 46 44 46Z" fill={shade(C.steel, 0.15)} />
      <Solid id={id} d={box(40, 28, 36, 20, 5)} fill={C.steel} />
      <path d={box(72, 26, 7, 24, 2)} fill={shade(C.steel, 0.3)} />
    </g>
  );
}

export function Screwdriver({ id }: DrawingProps) {
  // The handle comes after the blade and reaches down to y 3, which hides the blade's square top
  // at y 0.
  return (
    <Tilted angle={36}>
      <Solid id={id} d="M-3 0H3V34L5 38L2 46H-2L-5 38L-3 34Z" fill={C.steel} />
      <Solid id={id} d="M-9-42Q-9-48 0-48T9-42V-10Q9-4 5-2V3H-5V-2Q-9-4-9-10Z" fill={GRIP} />
      <path
        d="M-3-41V-12M3-41V-12"
        stroke={shade(GRIP, 0.35)}
        strokeWidth={2}
        strokeLinecap="round"
      />
    </Tilted>
  );
}

export function Saw({ id }: DrawingProps) {
  // A tooth is 3.6 wide and 4 deep and ends back on the baseline. Seventeen make 61.2, so the row
  // runs from -46 to 15.2 and stops before the end of the blade at 18. A longer row would run into
  // the handle.
  const teeth = Array.from({ length: 17 }, () => 'l1.8 4l1.8-4').join('');
  // The handle is painted last to cover the end of the frame. Its second subpath runs in the
  // opposite direction to the outline, which cuts the finger hole under SVG's default fill rule.
  return (
    <Tilted angle={-16}>
      <path
        d="M-44 12V-8Q-44-16-36-16H26"
        fill="none"
        stroke={C.darkSteel}
        strokeWidth={6}
        strokeLinejoin="round"
      />
      <path d={`M-46 12H18V16H15.200H-46Z`} fill={C.steel} />
      <path d={`M-46 16${teeth}Z`} fill={C.steel} />
      <Solid
        id={id}
        d="M18-20H34Q48-18 48-4L44 18Q42 26 34 26H26Q18 26 18 18ZM28-8V14H34L37-4Q37-8 33-8Z"
        fill={GRIP}
      />
    </Tilted>
  );
}

export function TapeMeasure({ id }: DrawingProps) {
  // The tape starts at x 70, under the case, whose right edge is at 82; that is why it is painted
  // first and its marks begin at 84. The dark base repeats the lower corners of the case, so the
  // two paths must change together.
  return (
    <>
      <path d="M70 84H108V93H104V90H70Z" fill={C.gold} />
      <path d="M84 84v3M90 84v3M96 84v3M102 84v3" stroke={C.plastic} strokeWidth={1.4} />
      <Solid
        id={id}
        d="M26 54Q26 36 46 36H60Q82 36 82 60V86Q82 94 74 94H34Q26 94 26 86Z"
        fill={C.gold}
      />
      <path d="M26 84H82V86Q82 94 74 94H34Q26 94 26 86Z" fill={C.plastic} />
      <path d={oval(53, 62, 17)} fill={C.plastic} />
      <path d={oval(53, 62, 12)} fill={C.porcelain} />
      <path d="M47 62H59M53 56V68" stroke={C.plastic} strokeWidth={2.6} />
    </>
  );
}

export function SpiritLevel({ id }: DrawingProps) {
  // The bubble reaches 5.5 to either side of x 0, which leaves it 1.5 clear of the marks at -7 and
  // 7 and makes the level read as balanced.
  return (
    <Tilted angle={-14}>
      <Solid id={id} d={box(-48, -12, 96, 24, 3)} fill={GRIP} />
      <path d={box(-48, 6, 96, 6, 2)} fill={shade(GRIP, 0.3)} />
      <path d={box(-15, -9, 30, 13, 5)} fill="#C8DE4B" stroke={C.plastic} strokeWidth={2} />
      <path d={oval(0, -3, 5.5, 3.5)} fill={lit('#C8DE4B', 0.75)} />
      <path d="M-7-8V3M7-8V3" stroke={C.plastic} strokeWidth={1.6} />
      {[-34, 34].map((x) => (
        <path key={x} d={oval(x, -2, 6)} fill="#C8DE4B" stroke={C.plastic} strokeWidth={2} />
      ))}
    </Tilted>
  );
}

export function PaintBrush({ id }: DrawingProps) {
  // The paint repeats the lower edge of the bristles, from 17 36 round to -17 36, and lies on top
  // of them. Reshape one and the other must follow, or bristles show below the paint.
  return (
    <Tilted angle={28}>
      <Solid id={id} d="M-5-8C-3-22-9-32-6-44Q0-52 6-44C9-32 3-22 5-8Z" fill={C.timber} />
      <path d={oval(0, -42, 2)} fill={shade(C.timber, 0.5)} />
      <Solid id={id} d={box(-16, -9, 32, 15, 2)} fill={C.steel} />
      <Solid id={id} d="M-15 6H15L17 36Q8 41 0 37T-17 36Z" fill={shade(C.caramel, 0.2)} />
      <path d="M-16.5 28Q0 22 16.5 28L17 36Q8 41 0 37T-17 36Z" fill={C.autoBlue} />
    </Tilted>
  );
}

export function TapeRoll({ id }: DrawingProps) {
  const tape = '#E2CD8F';
  // The side wall is open at the top and curves at the bottom with radii 34 and 15. The first oval
  // has the same radii, so it closes the wall exactly; the inner ovals keep nearly the same
  // flattening.
  return (
    <>
      <Solid id={id} d="M26 62V80a34 15 0 0 0 68 0V62Z" fill={tape} />
      <path d="M92 68L106 78V92L92 86Z" fill={lit(tape, 0.2)} />
      <path d={oval(60, 62, 34, 15)} fill={lit(tape, 0.4)} />
      <path d={oval(60, 62, 27, 11.5)} fill="none" stroke={shade(tape, 0.14)} />
      <path d={oval(60, 62, 20, 8.5)} fill={shade(C.card, 0.45)} stroke={C.card} strokeWidth={3} />
    </>
  );
}

export function Pipes() {
  const plastic = '#B9BEC0';
  // The list order is the paint order. The first two pipes sit at y -4 and 16 through `y / 1.5 +
  // 6`; the third is placed at -4 -8 by its index, on top of the first, and uses its 0 only as a
  // key.
  return (
    <Tilted angle={-24}>
      {[-15, 15, 0].map((y, i) => (
        <g key={y} transform={`translate(${i === 2 ? -4 : 0} ${i === 2 ? -8 : y / 1.5 + 6})`}>
          <path d={box(-40, -8, 84, 16)} fill={plastic} />
          <path d={box(-40, -5, 84, 4)} fill={lit(plastic, 0.7)} />
          <path d={box(-40, 4, 84, 4)} fill={shade(plastic, 0.3)} />
          <path
            d={oval(-40, 0, 5, 8)}
            fill={C.plastic}
            stroke={lit(plastic, 0.4)}
            strokeWidth={2.4}
          />
        </g>
      ))}
      <Shine d={box(-30, -12, 60, 1.6)} opacity={0.4} />
    </Tilted>
  );
}

export function PipeElbow() {
  const plastic = '#B9BEC0';
  // The bend is three open strokes of width 25, 19 and 4, stacked so that the wider ones show as
  // an edge. The group's `fill="none"` is needed because SVG would otherwise fill the inside of
  // the bend; the opening at the end sets its own fill.
  return (
    <g fill="none">
      <path d="M40 92V66Q40 46 60 46H88" stroke={shade(plastic, 0.25)} strokeWidth={25} />
      <path d="M38 92V66Q38 44 60 44H88" stroke={plastic} strokeWidth={19} />
      <path d="M34 92V66Q34 40 60 40H88" stroke={lit(plastic, 0.7)} strokeWidth={4} />
      <path
        d="M25 86H55M84 31V61"
        stroke={shade(plastic, 0.4)}
        strokeWidth={9}
        strokeLinecap="round"
      />
      <path d={oval(90, 46, 5, 14)} fill={C.plastic} stroke={lit(plastic, 0.3)} strokeWidth={3} />
    </g>
  );
}

export function Socket({ id }: DrawingProps) {
  // The outlets sit 19 either side of x 60. Their three holes are joined into one path string and
  // take the dark fill from the group, while the switch above overrides it.
  return (
    <>
      <Solid id={id} d={box(20, 38, 80, 54, 5)} fill={C.porcelain} />
      <path
        d={box(23, 41, 74, 48, 4)}
        fill={lit(C.porcelain, 0.6)}
        stroke={shade(C.porcelain, 0.16)}
      />
      {[41, 79].map((x) => (
        <g key={x} fill={C.plastic}>
          <path
            d={box(x - 2.5, 60, 5, 8, 1) + box(x - 11, 73, 8, 4.5, 1) + box(x + 3, 73, 8, 4.5, 1)}
          />
          <path d={box(x - 4, 47, 8, 8, 1.5)} fill={shade(C.porcelain, 0.2)} />
        </g>
      ))}
    </>
  );
}
