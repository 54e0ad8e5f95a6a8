// Drawings of cleaning products and toiletries.
import { C, lit, mix, shade } from './colours';
import { box, type DrawingProps, oval, Shine, Solid } from './paint';

export function Roll({ id, contents }: DrawingProps) {
  // The loose sheet is drawn first and starts at x 76, so the roll, whose edge is at 78, covers
  // the join. The roll's outline has a flat top at y 32, which the widest oval hides; that oval's
  // radius of 23 must stay half the roll's width of 46.
  return (
    <>
      <path d="M76 34L94 38V95L76 91Z" fill={lit(contents, 0.3)} stroke={shade(contents, 0.2)} />
      <path
        d="M77 62L94 66"
        stroke={shade(contents, 0.3)}
        strokeWidth={1.4}
        strokeDasharray="2.4 2"
      />
      <Solid id={id} d="M32 32V90a23 7 0 0 0 46 0V32Z" fill={contents} />
      <path
        d="M40 50v1M52 54v1M64 53v1M46 64v1M58 67v1M70 63v1M40 78v1M52 82v1M64 81v1"
        stroke={mix(contents, C.autoBlue, 0.4)}
        strokeWidth={3.6}
        strokeLinecap="round"
      />
      <path d={oval(55, 32, 23, 8)} fill={lit(contents, 0.5)} stroke={shade(contents, 0.14)} />
      <path d={oval(55, 32, 15, 5)} fill="none" stroke={shade(contents, 0.14)} />
      <path d={oval(55, 32, 8.5, 3)} fill={shade(C.card, 0.35)} stroke={C.card} strokeWidth={2} />
    </>
  );
}

export function Pump({ id, contents }: DrawingProps) {
  // The stem ends at y 40, behind the collar that spans 34 to 45. The label is as wide as the
  // body, so it has to stay between y 53 and 86, where the sides are straight, or its square
  // corners would stick out past the rounding.
  return (
    <>
      <path
        d="M60 40V22H40Q36 22 36 28"
        fill="none"
        stroke={C.darkSteel}
        strokeWidth={5}
        strokeLinejoin="round"
      />
      <path d={box(50, 16, 20, 8, 3)} fill={C.darkSteel} />
      <Solid id={id} d={box(50, 34, 20, 11, 2)} fill={C.darkSteel} />
      <Solid id={id} d={box(40, 44, 40, 51, 9)} fill={contents} />
      <path d={box(40, 58, 40, 24)} fill={C.porcelain} />
      <path d="M60 61Q68 71 64 76T56 76T60 61Z" fill={contents} />
      <Shine d={box(45, 50, 3.5, 40, 1.7)} opacity={0.35} />
    </>
  );
}

export function Powder({ id, contents }: DrawingProps) {
  // The printed design is passed as children so that the lighting falls across it as well. Solid
  // does not clip its children, so they must stay inside the front face, x 30 to 80 and y 36 to
  // 95.
  return (
    <>
      <path d="M30 36L42 29H94L80 36Z" fill={lit(contents, 0.4)} />
      <path d="M80 36L94 29V86L80 95Z" fill={shade(contents, 0.35)} />
      <Solid id={id} d={box(30, 36, 50, 59, 1)} fill={contents}>
        <path d="M30 74Q46 64 80 78V95H30Z" fill={C.gold} />
        <path d={oval(53, 60, 15)} fill={C.porcelain} />
        <path d={oval(49, 62, 6) + oval(59, 57, 4) + oval(58, 66, 2.6)} fill={lit(contents, 0.4)} />
        <path d={oval(71, 45, 4) + oval(38, 44, 2.6)} fill={C.porcelain} />
      </Solid>
    </>
  );
}

export function Sack({ id, contents }: DrawingProps) {
  // The tie is drawn last because it hides the seam where the neck, ending at y 42, meets the
  // body, starting at 40. The creases begin just below it, at 46.
  return (
    <>
      <path d="M60 42L44 24Q54 25 60 33Q66 23 78 25Z" fill={lit(contents, 0.12)} />
      <Solid
        id={id}
        d="M54 40H66C70 50 94 58 94 82Q94 96 80 96H40Q26 96 26 82C26 58 50 50 54 40Z"
        fill={contents}
      />
      <path
        d="M56 46Q46 58 42 72M61 47Q62 60 58 70M66 46Q76 58 80 70"
        fill="none"
        stroke={lit(contents, 0.3)}
        strokeWidth={2.2}
        strokeLinecap="round"
      />
      <path d={box(51, 36, 18, 7, 3.5)} fill={C.berry} />
    </>
  );
}

export function Tube({ id, contents }: DrawingProps) {
  // The label's slanted sides follow the tube's taper. At y 44 the tube's left edge is at about
  // 42.8 and the label starts at 43; at y 68 they are at 45.6 and 46. A change to the taper needs
  // new label corners.
  return (
    <g transform="rotate(12 60 60)">
      <Solid id={id} d="M40 20H80L73 80H47Z" fill={C.porcelain}>
        <path d="M43 44H77L74 68H46Z" fill={contents} />
        <path d="M51 52H68M51 59H62" stroke={C.porcelain} strokeWidth={3} strokeLinecap="round" />
      </Solid>
      <path d={box(39, 17, 42, 7, 1)} fill={shade(C.porcelain, 0.2)} />
      <Solid id={id} d="M48 80H72L70 94H50Z" fill={contents} />
    </g>
  );
}
