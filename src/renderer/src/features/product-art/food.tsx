// Drawings of dishes and baked goods.
import { C, lit, shade } from './colours';
import { Berry, box, type DrawingProps, Leaf, oval, Solid } from './paint';

/**
 * The smaller piece is painted first and the larger one overlaps it. Both derive from one food
 * colour, darker for the piece behind, so a tint changes them together.
 */
export function Plate({ id, contents: food }: DrawingProps) {
  return (
    <>
      <Solid id={id} d={oval(60, 72, 40, 15)} fill={C.porcelain} />
      <path d={oval(60, 71, 31, 11)} fill={shade(C.porcelain, 0.1)} />
      <Solid id={id} d={oval(69, 68, 10, 5.6)} fill={shade(food, 0.16)} />
      <path d={oval(67.5, 66.6, 6, 3)} fill={lit(food, 0.2)} />
      <Solid id={id} d={oval(53, 66, 15, 8)} fill={food} />
      <path d={oval(50, 63.5, 9, 4.6)} fill={lit(food, 0.32)} />
      <Leaf x={70} y={60} length={15} />
    </>
  );
}

/** A second colour in the recipe is the food's own, such as a salad's green, and is never tinted. */
const foodColour = ({ contents, recipe }: DrawingProps) => recipe.bands[1] ?? contents;

/**
 * The food's ellipse is 4 units narrower on each side than the bowl's opening, which leaves a
 * visible rim. The lighter and darker ovals then give the flat colour some relief.
 */
export function Bowl(props: DrawingProps) {
  const { id } = props;
  const food = foodColour(props);
  return (
    <>
      <Solid id={id} d="M28 58a32 34 0 0 0 64 0z" fill={C.porcelain} />
      <path d={oval(60, 58, 32, 10.5)} fill={shade(C.porcelain, 0.16)} />
      <path d={oval(60, 57, 28, 8.6)} fill={food} />
      <path d={oval(53, 55.4, 15, 4.4)} fill={lit(food, 0.3)} />
      <path d={oval(49, 58, 3.6)} fill={shade(food, 0.3)} />
      <Berry x={68} y={56} />
      <Leaf x={56} y={51} length={16} />
    </>
  );
}

/**
 * Only the bread and its topping are inside the tilted group; the plate stays level. The four
 * slices are 11 units apart at x = 44, 55, 66 and 77, alternate between y = 54 and 52, and turn
 * from -18 to 9 degrees, so that the row looks laid by hand.
 */
export function Toast(props: DrawingProps) {
  const { id } = props;
  const food = foodColour(props);
  return (
    <>
      <Solid id={id} d={oval(60, 84, 38, 12)} fill={C.porcelain} />
      <g transform="rotate(-4 60 66)">
        <path d={box(30, 52, 60, 26, 6)} fill={shade(C.bread, 0.3)} />
        <Solid id={id} d={box(30, 48, 60, 26, 6)} fill={C.bread} />
        <path d={box(35, 44, 50, 22, 5)} fill={food} />
        {[0, 1, 2, 3].map((i) => (
          <g
            key={i}
            transform={`translate(${44 + 11 * i} ${54 - 2 * (i % 2)}) rotate(${9 * i - 18})`}
          >
            <path d={oval(0, 0, 9, 6.5)} fill={shade(food, 0.14)} />
            <path d={oval(-1, -2, 6.6, 4.4)} fill={lit(food, 0.26)} />
          </g>
        ))}
        <Leaf x={74} y={43} length={15} />
      </g>
    </>
  );
}

/**
 * Five pleats from x = 43 to 79 in one path. The slant goes from -1 to 1, so the middle one is
 * upright.
 */
const PLEATS = [0, 1, 2, 3, 4].map((i) => `M${43 + 9 * i} 68l${i * 0.5 - 1} 24`).join('');

/**
 * The dome comes after the case and reaches y = 64, 4 units below the case's straight top edge,
 * which it hides.
 */
function Muffin({ id, contents: food }: DrawingProps) {
  return (
    <>
      <Solid
        id={id}
        d="M36 60H84L79 88Q78 95 71 95H49Q42 95 41 88Z"
        fill={shade(C.porcelain, 0.12)}
      />
      <path d={PLEATS} stroke={shade(C.porcelain, 0.3)} strokeWidth={2.2} strokeLinecap="round" />
      <Solid
        id={id}
        d="M60 26C78 26 88 38 88 52C88 60 78 64 60 64C42 64 32 60 32 52C32 38 42 26 60 26Z"
        fill={food}
      />
      <path d={oval(50, 40, 12, 7)} fill={lit(food, 0.3)} />
      <g fill={shade(food, 0.42)}>
        <path d={oval(68, 44, 3.4)} />
        <path d={oval(54, 51, 3)} />
        <path d={oval(62, 34, 2.6)} />
      </g>
    </>
  );
}

/**
 * The cuts are passed as children of the loaf's body and take their colour from the crust, so they
 * stay visible on any tint.
 */
function Loaf({ id, contents: crust }: DrawingProps) {
  return (
    <Solid
      id={id}
      d="M28 94Q20 94 20 82C20 58 38 46 60 46C82 46 100 58 100 82Q100 94 92 94Z"
      fill={crust}
    >
      <path
        d="M40 60L48 76M57 54L62 72M74 56L76 73"
        stroke={shade(crust, 0.3)}
        strokeWidth={6}
        strokeLinecap="round"
      />
    </Solid>
  );
}

/** A muffin if the recipe has the berry garnish, otherwise a loaf. */
export const Bake = (props: DrawingProps) =>
  props.recipe.garnish === 'berry' ? <Muffin {...props} /> : <Loaf {...props} />;

/**
 * The angles alternate sides from the outside in, so the middle fries are painted last and lie in
 * front. All turn about (60, 104), a point below the carton, which makes them fan out. Each index
 * also picks a top edge and a lighter shade, up to 0.35 for the last, so the two lists must keep
 * the same length and order. The carton is painted over the lower ends.
 */
export function Fries({ id }: DrawingProps) {
  return (
    <>
      {[-17, 16, -10, 9, -3, 3].map((angle, i) => (
        <path
          key={angle}
          d={box(56, [30, 27, 21, 24, 29, 19][i] ?? 24, 8, 52, 1.5)}
          transform={`rotate(${angle} 60 104)`}
          fill={lit('#E8B23F', 0.07 * i)}
          stroke={C.bread}
        />
      ))}
      <Solid id={id} d="M33 54Q60 72 87 54L80 92Q79 96 75 96H45Q41 96 40 92Z" fill={C.autoRed} />
    </>
  );
}
