// Drinks in a glass or a cup.
import { C, lit, shade } from './colours';
import { Berry, box, type DrawingProps, Leaf, oval, Shine, Solid } from './paint';

/**
 * Lengths are in units of the 120-unit view box, and the cup is centred on x = 60. Optional parts
 * are typed `true`, so a shape leaves out what it lacks.
 */
interface CupShape {
  /** Half the width at the mouth and at the base. */
  mouth: number;
  base: number;
  top: number;
  bottom: number;
  glass?: true;
  ice?: true;
  handle?: true;
  saucer?: true;
}

/**
 * `satisfies` checks the entries but keeps their exact keys, so `cup` rejects an unknown shape
 * name at compile time.
 */
const CUPS = {
  tallGlass: { mouth: 21, base: 16, top: 26, bottom: 94, glass: true },
  icedGlass: { mouth: 23, base: 18, top: 28, bottom: 94, glass: true, ice: true },
  mug: { mouth: 23, base: 18, top: 40, bottom: 92, handle: true },
  espresso: { mouth: 17, base: 13, top: 52, bottom: 84, handle: true, saucer: true },
  teacup: { mouth: 22, base: 13, top: 46, bottom: 82, saucer: true },
} satisfies Record<string, CupShape>;

/** Returns the drawing component for one cup shape. */
export const cup = (kind: keyof typeof CUPS) => (props: DrawingProps) => (
  <Cup {...props} shape={CUPS[kind]} />
);

/**
 * Paint order stands in for depth: steam, saucer and handle come first so that the body covers
 * them, then the rim, the drink's surface and the garnish on top.
 */
function Cup({
  id,
  contents,
  recipe: { bands, garnish },
  shape,
}: DrawingProps & { shape: CupShape }) {
  const { mouth, base, top, bottom, glass } = shape;
  // Height of the mouth's ellipse above and below its centre. The tall glass gets 21 * 0.26 =
  // 5.46, which puts its surface at 26 + 5.46 * 0.9 = 30.9; the mug gets 5.98 and a surface at
  // about 41.
  const rim = mouth * 0.26;
  const body = glass ? C.glass : C.porcelain;
  // In a glass the drink's surface shows below the rim; in an opaque cup it must sit at the rim.
  const surface = top + rim * (glass ? 0.9 : 0.16);
  // Bands are listed from the bottom up, so the last one colours the surface. Foam hides it and
  // takes its own colour.
  const drink = garnish === 'foam' ? C.foam : lit(bands.at(-1) ?? contents, 0.18);
  return (
    <>
      {garnish === 'steam' && <Steam />}
      {shape.saucer && (
        <>
          <Solid id={id} d={oval(60, bottom + 5, mouth * 1.75, mouth * 0.44)} fill={C.porcelain} />
          <path
            d={oval(60, bottom + 3.4, mouth * 1.5, mouth * 0.36)}
            fill={shade(C.porcelain, 0.16)}
          />
        </>
      )}
      {shape.handle && (
        <Handle x={56 + mouth} y={top + (bottom - top) * 0.43} r={(bottom - top) * 0.21} />
      )}
      <Solid id={id} d={wall(top, mouth, bottom, base)} fill={body}>
        {glass ? (
          <Layers shape={shape} bands={bands} surface={surface} />
        ) : (
          <path d={glaze(shape)} fill={contents} />
        )}
      </Solid>
      <path
        d={oval(60, top, mouth, rim)}
        fill={shade(body, 0.14)}
        stroke={lit(body, 0.55)}
        strokeWidth={glass ? 2 : 2.6}
      />
      <path
        d={oval(60, surface, mouth - 2.5, rim - 0.8)}
        fill={drink}
        stroke={garnish === 'foam' ? shade(contents, 0.1) : undefined}
      />
      {garnish === 'foam' && (
        <path
          d={oval(60 - mouth * 0.22, surface - 0.6, mouth * 0.42, rim * 0.42)}
          fill={lit(C.foam, 0.6)}
        />
      )}
      {garnish === 'straw' && <Straw top={top} />}
      {garnish === 'leaf' && <Leaf x={66} y={surface - 2} length={20} />}
      {garnish === 'berry' && <Berry x={68} y={surface - 2} />}
    </>
  );
}

/** The path of a tapered body with a rounded base. `sag` is the depth of the top edge's curve. */
function wall(top: number, topHalf: number, bottom: number, bottomHalf: number, sag = 0): string {
  // Sweep flag 0 from left to right makes the base bulge downwards.
  const foot = `A${bottomHalf} ${bottomHalf * 0.28} 0 0 0 ${60 + bottomHalf} ${bottom}`;
  // This arc runs back from right to left and dips by `sag`. With a sag of 0 the radius is zero,
  // which SVG draws as a straight line.
  const edge = `A${topHalf} ${sag} 0 0 1 ${60 - topHalf} ${top}`;
  return `M${60 - topHalf} ${top}L${60 - bottomHalf} ${bottom}${foot}L${60 + topHalf} ${top}${edge}z`;
}

/** A stripe in the drink's colour, without which all opaque cups would look alike. */
function glaze({ mouth, base, top, bottom }: CupShape): string {
  // Fractions of the way from mouth to base. For the mug, the stripe runs from y = 60.8, where the
  // half-width is 21, to y = 78.5, where it is 19.3, and so follows the taper.
  const [from, to] = [0.4, 0.74];
  const half = (t: number) => mouth + (base - mouth) * t;
  const y = (t: number) => top + (bottom - top) * t;
  return wall(y(from), half(from), y(to), half(to), half(from) * 0.28);
}

interface LayersProps {
  shape: CupShape;
  bands: readonly string[];
  surface: number;
}

/** The layers seen through a glass, top first. Each extends to the base and the next overlaps it. */
function Layers({ shape: { mouth, base, bottom, ice }, bands, surface }: LayersProps) {
  // The insets leave a margin of glass around the drink: 2 units at the base and 2.5 at the
  // surface.
  const [foot, footHalf, surfaceHalf] = [bottom - 2, base - 2, mouth - 2.5];
  return (
    <>
      {bands.toReversed().map((band, layer) => {
        // Tops are evenly spaced from the surface to the foot. With two bands in the tall glass,
        // the second starts halfway, at y = 61.5 with a half-width of 16.25. The first layer has
        // index 0 and so no sag, as the surface ellipse covers its edge.
        const top = surface + ((foot - surface) * layer) / bands.length;
        const half = surfaceHalf + ((footHalf - surfaceHalf) * layer) / bands.length;
        return (
          <path key={band} d={wall(top, half, foot, footHalf, layer && half * 0.2)} fill={band} />
        );
      })}
      {ice && (
        <g fill="#FFFFFF" opacity={0.5}>
          <path d={box(44, surface + 6, 16, 15, 4)} transform={`rotate(-14 52 ${surface + 13})`} />
          <path d={box(61, surface + 18, 15, 14, 4)} transform={`rotate(12 68 ${surface + 25})`} />
          <path d={box(47, surface + 30, 14, 13, 4)} transform={`rotate(7 54 ${surface + 36})`} />
        </g>
      )}
    </>
  );
}

/**
 * `x` is the line on which both ends of the half ring lie. Cup places it 4 units inside the
 * mouth's edge, so that the body, painted later, hides the ends.
 */
function Handle({ x, y, r }: { x: number; y: number; r: number }) {
  // The ring bulges to the right. The thinner, lighter stroke at 0.9 of the radius reads as a
  // highlight on the thick one.
  const ring = (radius: number) => `M${x} ${y - radius}a${radius} ${radius} 0 0 1 0 ${2 * radius}`;
  return (
    <g fill="none" strokeLinecap="round">
      <path d={ring(r)} stroke={shade(C.porcelain, 0.22)} strokeWidth={9} />
      <path d={ring(r * 0.9)} stroke={lit(C.porcelain, 0.35)} strokeWidth={4.4} />
    </g>
  );
}

function Steam() {
  return (
    <path
      d="M48 30q5-4 0-8t0-8M60 25q5-4 0-8t0-8M72 30q5-4 0-8t0-8"
      fill="none"
      className="stroke-muted"
      strokeWidth={2.4}
      strokeLinecap="round"
      opacity={0.4}
    />
  );
}

/**
 * The pivot lies on the straw's centre line, 4 units above the rim, so the straw leans to the
 * right without drifting away from the mouth.
 */
function Straw({ top }: { top: number }) {
  return (
    <g transform={`rotate(12 69 ${top - 4})`}>
      <path d={box(66, top - 26, 6, 40, 3)} fill={C.leaf} />
      <Shine d={box(67, top - 25, 1.8, 38, 0.9)} opacity={0.5} />
    </g>
  );
}
