// Drawings for the print shop: prints, paper, ink and booklets.
import { C, lit, shade } from './colours';
import { box, type DrawingProps, Shine, Solid } from './paint';

/**
 * The paper tone for sheets, the booklet and the drop on a cartridge. `Ream` also derives its
 * darker sides from it with `shade`, so a change here carries through.
 */
const PAPER = '#FBFAF6';
const EDGE = '#C9CCC8';

/** With several colours the sheet shows a bar chart; with one, only lines of text. */
export function Prints({ recipe: { bands, garnish } }: DrawingProps) {
  // The bars stand on y 88 at x 44, 55, 66 and so on, and rise to the matching entry of the height
  // table: the first is 88 - 74 = 14 tall. The table has four entries, so a recipe can bring at
  // most four colours, and they must differ because the colour is also the React key.
  return (
    <>
      <path d={box(36, 24, 52, 70, 1)} transform="rotate(9 60 60)" fill={PAPER} stroke={EDGE} />
      <g transform="rotate(-5 60 60)">
        <path d={box(32, 24, 52, 70, 1)} fill={PAPER} stroke={EDGE} strokeWidth={1.4} />
        <path d="M39 34H62" stroke={bands[0]} strokeWidth={5} />
        <path
          d={`M39 44H77M39 51H77M39 58H70${bands[1] ? '' : 'M39 65H77M39 72H77M39 79H64'}`}
          stroke={C.autoSilver}
          strokeWidth={2.6}
        />
        {bands[1] &&
          bands.map((band, i) => (
            <path
              key={band}
              d={`M${44 + 11 * i} 88V${[74, 66, 70, 78][i]}`}
              stroke={band}
              strokeWidth={8}
            />
          ))}
        {garnish === 'shine' && (
          <>
            <path d={box(26, 18, 64, 82, 4)} fill="#9FD0E2" stroke="#6FAFC6" opacity={0.45} />
            <Shine d="M62 18H78L44 100H28Z" opacity={0.6} />
          </>
        )}
      </g>
    </>
  );
}

/**
 * The coloured wrapper is one strip that crosses the top and folds down the right side. The last
 * path repeats only the part below the fold in a darker shade, so both must share the points 75
 * 73.5 and 88 67.
 */
export function Ream({ contents }: DrawingProps) {
  return (
    <>
      <path d="M18 62L62 80V100L18 81Z" fill={shade(PAPER, 0.14)} />
      <path d="M102 60L62 80V100L102 79Z" fill={shade(PAPER, 0.26)} />
      <path
        d="M18 67L62 85L102 65M18 72L62 90L102 70M18 77L62 95L102 75"
        fill="none"
        stroke={shade(PAPER, 0.36)}
        strokeWidth={1}
      />
      <path d="M60 44L102 60L62 80L18 62Z" fill={PAPER} stroke={EDGE} />
      <path d="M46 50L88 67V86L75 92.5V73.5L32 56Z" fill={contents} />
      <path d="M75 73.5L88 67V86L75 92.5Z" fill={shade(contents, 0.25)} />
    </>
  );
}

/** One cartridge for each colour. */
export function Ink({ id, recipe: { bands } }: DrawingProps) {
  const width = bands[1] ? 24 : 36;
  // Centres the row on x 60. Three colours take 3 * 27 - 3 = 78, from 21 to 99; a single colour
  // uses the wider cartridge, from 42 to 78.
  const left = 60 - (bands.length * (width + 3) - 3) / 2;
  return bands.map((band, i) => (
    <g key={band} transform={`translate(${left + i * (width + 3)} 0)`}>
      <path d={box(width / 2 - 6, 32, 12, 10, 2)} fill={C.darkSteel} />
      <Solid id={id} d={box(0, 38, width, 57, 4)} fill={C.plastic}>
        <path d={box(0, 50, width, 34)} fill={lit(band, 0.06)} />
      </Solid>
      <path d={`M${width / 2} 56q9 12 5 17t-10 0t5-17z`} fill={PAPER} />
    </g>
  ));
}

/**
 * Nine wire loops, 7 apart from y 32 to 88, which keeps them within the cover (24 to 94). They
 * start at x 40 and swing left past its edge at 35.
 */
const COILS = Array.from({ length: 9 }, (_, i) => `M40 ${32 + 7 * i}q-12-5-10 1t9 2`).join('');

export function Booklet({ id, contents }: DrawingProps) {
  return (
    <g transform="rotate(-4 60 60)">
      <path d={box(38, 27, 54, 70, 2)} fill={PAPER} stroke={EDGE} />
      <Solid id={id} d={box(35, 24, 54, 70, 3)} fill={contents} />
      <path d={box(48, 36, 32, 16, 1)} fill={PAPER} />
      <path d="M53 42H75M53 47H68" stroke={contents} strokeWidth={2} />
      <path d={COILS} fill="none" stroke={C.darkSteel} strokeWidth={2.2} strokeLinecap="round" />
      <Shine d="M72 24H84L60 94H48Z" opacity={0.1} />
    </g>
  );
}
