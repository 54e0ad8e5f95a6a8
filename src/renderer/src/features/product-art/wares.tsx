// Drawings of photo-studio goods and building materials.
import { C, lit, mix, shade } from './colours';
import { box, type DrawingProps, oval, Shine, Solid } from './paint';

/**
 * SVG has no stacking property, so paint order decides what is on top. The hump starts at y 38 and
 * is 14 high, reaching 52, while the body starts at 46 and is painted after it to cover the join.
 * The lens circles share the centre 60,66 and go from radius 17 to 13 to 7, since the largest
 * painted last would hide the others.
 */
export function Camera({ id }: DrawingProps) {
  return (
    <g transform="translate(0 9)">
      <path d={box(46, 38, 28, 14, 4)} fill={shade(C.plastic, 0.25)} />
      <Solid id={id} d={box(30, 46, 60, 40, 8)} fill={C.plastic} />
      <Shine d={box(30, 54, 60, 4)} opacity={0.12} />
      <path d={oval(60, 66, 17)} fill={shade(C.plastic, 0.4)} />
      <path d={oval(60, 66, 13)} fill="#26455F" />
      <path d={oval(60, 66, 7)} fill="#0B1116" />
      <Shine d={oval(55, 61, 3.4)} opacity={0.7} />
      <path d={oval(65, 72, 2)} fill="#7FD4FF" opacity={0.55} />
      <path d={oval(81, 52, 2.6)} fill="#E2564E" />
    </g>
  );
}

/**
 * The frame, mat and picture are nested boxes around 60,60, which is also the point of rotation,
 * so the drawing tilts in place. The mat is inset by 7 on every side and the picture by 3 more;
 * change one box and the others must follow. The picture takes its colours from contents, apart
 * from the sun.
 */
export function Frame({ id, contents }: DrawingProps) {
  return (
    <g transform="rotate(-3 60 60)">
      <Solid id={id} d={box(30, 24, 60, 72, 4)} fill={mix(C.timber, '#6B4A2C', 0.35)} />
      <path d={box(37, 31, 46, 58, 2)} fill={lit(C.porcelain, 0.5)} />
      <path d={box(40, 34, 40, 52, 1)} fill={contents} />
      <path d={box(40, 34, 40, 30, 1)} fill={lit(contents, 0.42)} />
      <path d={oval(68, 46, 6)} fill={lit(C.gold, 0.35)} />
      <path d="M40 64L52 53L62 62L70 56L80 64V86H40Z" fill={shade(contents, 0.34)} />
      <Shine d="M37 31H83L37 89Z" opacity={0.16} />
    </g>
  );
}

/**
 * The page block is painted first and reaches x 94 and y 92, while the cover ends at 91 and 90.
 * That leaves 3 units of page showing on the right and 2 below.
 */
export function Album({ id }: DrawingProps) {
  return (
    <g transform="rotate(-4 60 60)">
      <path d={box(32, 32, 62, 60, 2)} fill={C.porcelain} stroke={shade(C.porcelain, 0.3)} />
      <Solid id={id} d={box(27, 28, 64, 62, 4)} fill="#7A4A35" />
      <path d={box(27, 28, 9, 62, 3)} fill="#5A3424" />
      <path d={box(46, 40, 36, 28, 1)} fill={C.porcelain} />
      <path d={box(49, 43, 30, 22)} fill="#A9CBDD" />
      <path d="M49 65V58L58 50L65 57L71 53L79 60V65Z" fill={C.leaf} />
      <path d={oval(72, 48, 2.6)} fill={C.gold} />
    </g>
  );
}

export function UsbStick({ id }: DrawingProps) {
  // Transforms apply from right to left: the stick is drawn around the origin, turned by 38
  // degrees, then moved to 60,60. Swapping the two would swing it away from the centre.
  return (
    <g transform="translate(60 60) rotate(38)">
      <Solid id={id} d={box(-10, -44, 20, 24, 1)} fill={C.chrome} />
      <path d={box(-6, -38, 4, 6) + box(2, -38, 4, 6)} fill={C.darkSteel} />
      <Solid id={id} d={box(-15, -22, 30, 62, 7)} fill={C.autoBlue} />
      <path d={oval(0, 30, 3.6)} fill={C.porcelain} />
      <path d={box(-9, -10, 18, 26, 2)} fill={C.porcelain} />
    </g>
  );
}

/**
 * Returns a keyed array without a wrapping group, and needs no id or contents. Copy i moves 5i
 * right and 9i up, so the last sits at 10,-18, and painting in this order puts higher planks over
 * lower ones.
 */
export function Plank() {
  return [0, 1, 2].map((i) => (
    <g key={i} transform={`translate(${5 * i} ${-9 * i})`}>
      <path d="M22 78L60 64L100 78L62 92Z" fill={C.timber} />
      <path d="M22 78V85L62 99V92Z" fill={shade(C.timber, 0.34)} />
      <path d="M100 78V85L62 99V92Z" fill={shade(C.timber, 0.16)} />
      <path d="M34 78L64 67M48 84L76 74" stroke={shade(C.timber, 0.2)} strokeWidth={1.4} />
    </g>
  ));
}

export function Spool({ contents }: DrawingProps) {
  // The group's stroke settings are inherited, which turns the filled ovals into rings. Rings sit
  // at y 82, 76, 70 and 64, with the top one at 58; a step of 6 under a stroke of 7 leaves no gap
  // between them.
  return (
    <g fill="none" strokeWidth={7} strokeLinecap="round">
      <path d="M88 82Q98 84 104 94" stroke={lit(contents, 0.16)} />
      {[0, 1, 2, 3].map((i) => (
        <path
          key={i}
          d={oval(60, 82 - 6 * i, 30, 11)}
          stroke={i % 2 ? shade(contents, 0.28) : lit(contents, 0.16)}
        />
      ))}
      <path d={oval(60, 58, 30, 11)} stroke={lit(contents, 0.4)} />
    </g>
  );
}

/**
 * The glow is found through a document-wide reference built from id, so two bulbs on one page need
 * different ids. With a radius of 38, the glow keeps its strength up to 19 and then fades to
 * nothing at the edge.
 */
export function Bulb({ id, contents }: DrawingProps) {
  return (
    <>
      <radialGradient id={`${id}-glow`}>
        <stop offset={0.5} stopColor="#FFC46B" stopOpacity={0.6} />
        <stop offset={1} stopColor="#FFC46B" stopOpacity={0} />
      </radialGradient>
      <path d={oval(60, 50, 38)} fill={`url(#${id}-glow)`} />
      <Solid
        id={id}
        d="M52 72C52 66 39 62 39 50a21 21 0 0 1 42 0C81 62 68 66 68 72Z"
        fill={lit(contents, 0.55)}
      />
      <path
        d="M55 70V56Q52 48 56 48T60 56Q60 48 64 48T65 56V70"
        fill="none"
        stroke={shade(contents, 0.1)}
        strokeWidth={2}
      />
      <Solid id={id} d="M52 72H68V82a8 6 0 0 1-16 0z" fill={C.steel} />
      <path d="M52 76H68M52 81H68" stroke={shade(C.steel, 0.35)} strokeWidth={2} />
      <path d="M56 87H64a4 4 0 0 1-8 0z" fill={shade(C.steel, 0.45)} />
      <Shine d={oval(51, 43, 5, 6)} opacity={0.6} />
    </>
  );
}
