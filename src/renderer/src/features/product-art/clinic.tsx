// Drawings of a clinic's tests and treatments.
import { C, lit, shade } from './colours';
import { box, type DrawingProps, oval, Solid } from './paint';

/**
 * Shared, so that the drip and the nebuliser's mist match. The drawings here take only the id and
 * keep these fixed colours whatever the recipe's bands are.
 */
const FLUID = '#7DB9CF';

/**
 * The stand starts at y = 82, behind the casing that ends at 86, so no gap can show. `oval`
 * returns path data, so both buttons join into a single path.
 */
export function EcgMonitor({ id }: DrawingProps) {
  return (
    <>
      <path d="M52 82H68L76 96H44Z" fill={C.autoSilver} />
      <Solid id={id} d={box(20, 30, 80, 56, 7)} fill={C.porcelain} />
      <path d={box(26, 36, 68, 40, 3)} fill={C.plastic} />
      <path
        d="M30 59H42L46 54L50 60L56 42L63 71L68 56L72 59H90"
        fill="none"
        stroke="#6FE0A0"
        strokeWidth={3}
        strokeLinecap="round"
        strokeLinejoin="round"
      />
      <path d={oval(80, 81, 2.2) + oval(88, 81, 2.2)} fill={C.autoBlue} />
    </>
  );
}

/**
 * The tube and the port are painted before the bag, which covers the port's top. The fluid starts
 * 16 units below the bag's top to leave an empty part. In its outline, `T` mirrors the control
 * point before it, so moving that point reshapes both lower corners.
 */
export function DripBag({ id }: DrawingProps) {
  return (
    <>
      <path
        d="M54 80V86Q54 98 70 95T94 76"
        fill="none"
        stroke={C.autoSilver}
        strokeWidth={3}
        strokeLinecap="round"
      />
      <path d={oval(54, 19, 4.5)} fill="none" stroke={C.autoSilver} strokeWidth={3} />
      <path d={box(49, 71, 10, 12, 2)} fill={C.autoBlue} />
      <Solid id={id} d="M40 22H68Q74 22 74 28V62Q74 74 54 74T34 62V28Q34 22 40 22Z" fill={C.glass}>
        <path d="M37 38H71V62Q71 71 54 71T37 62Z" fill={FLUID} />
        <path d="M54 46V62M46 54H62" stroke={C.porcelain} strokeWidth={5} />
      </Solid>
    </>
  );
}

/**
 * The tube comes first, so that the machine and the mouthpiece cover its two ends.
 */
export function Nebuliser({ id }: DrawingProps) {
  return (
    <>
      <path d="M66 84Q87 100 87 74" fill="none" stroke={C.autoSilver} strokeWidth={3} />
      <Solid id={id} d={box(18, 60, 50, 35, 8)} fill={C.porcelain} />
      <path d="M26 70H42M26 77H42M26 84H42" stroke={C.autoSilver} strokeWidth={2.6} />
      <path d={oval(55, 77, 6)} fill={C.autoBlue} />
      <Solid id={id} d={box(81, 58, 12, 18, 4)} fill={C.autoBlue} />
      <Solid id={id} d="M87 22C95 22 105 46 103 55Q87 68 71 55C69 46 79 22 87 22Z" fill={FLUID} />
      <path d="M87 31Q95 43 95 52Q87 58 79 52Q79 43 87 31Z" fill={lit(FLUID, 0.55)} />
    </>
  );
}

/**
 * The test strip reaches 5 units behind the meter, which makes it look inserted. The reading, 5.6,
 * is drawn as strokes and so needs no font.
 */
export function GlucoseMeter({ id }: DrawingProps) {
  return (
    <>
      <path d={box(46, 20, 10, 22, 1)} fill={C.porcelain} stroke={shade(C.porcelain, 0.3)} />
      <path d={box(48.5, 21, 5, 6, 1)} fill={C.autoRed} />
      <Solid id={id} d={box(29, 37, 44, 59, 13)} fill={C.autoBlue} />
      <path d={box(35, 46, 32, 24, 3)} fill="#C4DACB" />
      <path
        d="M47 52H41V58H47V64H41M50 64H52M61 52H55V64H61V58H55"
        fill="none"
        stroke={C.plastic}
        strokeWidth={2}
      />
      <path d={oval(51, 82, 5.5)} fill={C.porcelain} />
      <path d="M87 44Q102 66 95 73T79 73T87 44Z" fill="#C8402F" />
    </>
  );
}
