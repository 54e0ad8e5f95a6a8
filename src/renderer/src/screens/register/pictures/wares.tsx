// Things that are neither eaten nor packed: tools, materials, pictures, cameras and cars.
import { C, lit, mix, shade } from './colours';
import { box, type DrawingProps, oval, Shine, Solid } from './paint';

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

const PAINTS = [C.autoBlue, C.autoRed, C.autoSilver, '#4C6B58', '#2F3A45'] as const;

export function Car({ seed }: DrawingProps) {
  const paint = PAINTS[seed % PAINTS.length] ?? C.autoBlue;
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
    </>
  );
}

export function Tool({ id }: DrawingProps) {
  return (
    <g transform="translate(0 5) rotate(-32 60 60) translate(9.6 9.6) scale(0.84)">
      <Solid id={id} d={box(54, 30, 12, 60, 5)} fill={C.steel} />
      <Solid id={id} d="M50 24H55V33H65V24H70V36a10 10 0 0 1-20 0z" fill={C.steel} />
      <Solid id={id} d={box(54, 54, 12, 40, 5)} fill={C.plastic} />
    </g>
  );
}

export function Hammer({ id }: DrawingProps) {
  return (
    <g transform="rotate(-18 60 60) translate(9.6 9.6) scale(0.84)">
      <Solid id={id} d={box(55, 44, 11, 56, 5)} fill={C.plastic} />
      <path d="M40 28C30 32 26 44 30 56C34 48 38 46 44 46Z" fill={shade(C.steel, 0.15)} />
      <Solid id={id} d={box(40, 28, 36, 20, 5)} fill={C.steel} />
      <path d={box(72, 26, 7, 24, 2)} fill={shade(C.steel, 0.3)} />
    </g>
  );
}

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
