// Smoothed lines of amounts over labelled points, with a tooltip for the point under the pointer.
import { motion } from 'motion/react';
import { useId, useState } from 'react';
import { money } from '../../lib/format';
import { cx } from '../cx';
import { smoothPath, useDrawIn } from './drawing';

/** The drawing is this wide in its own units, and is stretched to its container. */
const WIDTH = 800;
/**
 * Room at both sides for the markers and labels of the first and last point, which are centred on
 * them. In drawing units, so it stretches with the chart.
 */
const MARGIN_X = 26;
const MARGIN_Y = 20;
const PLOT_WIDTH = WIDTH - 2 * MARGIN_X;
/**
 * Keeps the highest point below the top grid line: for a maximum of 100 the scale ends at 115.
 */
const HEADROOM = 1.15;
/** With more labels than this, every second one is left out. */
const MAX_LABELS = 13;

interface Series {
  /**
   * Also the React key of the line, its marker and its legend entry, so it must be unique within a
   * chart.
   */
  name: string;
  color: string;
  /** One amount per label. */
  points: readonly number[];
}

export interface LineChartProps {
  series: readonly Series[];
  /**
   * Their number decides the horizontal spacing, and each one is a React key, so they must differ.
   */
  labels: readonly string[];
  height?: number;
  showLegend?: boolean;
  /** Shown instead of lines that would all lie at zero. */
  emptyText?: string;
}

/**
 * The lines are SVG stretched to the container's width, while markers, tooltip and labels are HTML
 * laid over or under it. Both take their positions from `x` and `y`, so they stay aligned at any
 * width.
 */
export function LineChart({
  series,
  labels,
  height = 260,
  showLegend = true,
  emptyText = 'No sales recorded in this period yet.',
}: LineChartProps) {
  // Clip paths and gradients are found by an id that is global to the page. This prefix keeps two
  // charts from using each other's.
  const id = useId();
  const drawIn = useDrawIn();
  // The index of the label under the pointer, shared by the guide line, the markers, the tooltip
  // and the bold label.
  const [hovered, setHovered] = useState<number | null>(null);
  const values = series.flatMap(({ points }) => points);
  // Empty when every amount is zero, which brings up `emptyText` instead. The legend still lists
  // all series.
  const drawn = values.some((value) => value !== 0) ? series : [];
  const top = HEADROOM * Math.max(1, ...values);
  const baseline = height - MARGIN_Y;
  // With five labels the step is 748 / 4 = 187, so the points lie at 26, 213 and so on up to 774.
  // The lower bound of 1 avoids dividing by zero for a single label, which then sits at the left
  // margin.
  const x = (i: number) => MARGIN_X + (i * PLOT_WIDTH) / Math.max(1, labels.length - 1);
  // SVG counts downwards, so larger amounts get smaller numbers. At a height of 260, zero lies at
  // 240 and `top` at 20; an amount of 100 under a top of 115 lands near 49.
  const y = (value: number) => baseline - (value / top) * (baseline - MARGIN_Y);
  // HTML can't use the stretched units, so this turns them into a share of the width: 26 of 800 is
  // 3.25%. `y` needs no such step, because the view box is as high as the element and one unit is
  // one pixel.
  const left = (i: number) => `${(x(i) / WIDTH) * 100}%`;
  // Decides whether the tooltip opens to the left of its point so that it doesn't run off the
  // chart. The second test matters for two labels: index 1 isn't greater than 2 / 2, yet it lies
  // at the right margin.
  const isNearRight = (i: number) => i > labels.length / 2 || x(i) === WIDTH - MARGIN_X;
  // A single point makes no line, so it always gets its marker.
  const marked = labels.length === 1 ? 0 : hovered;
  // Spells out every amount for screen readers, which get nothing from the paths.
  const description = drawn.map(
    ({ name, points }) =>
      `${name}: ${labels.map((label, i) => `${label} ${money(points[i])}`).join(', ')}`,
  );

  // An invisible rectangle per label, centred on its point, catches the pointer, so one needn't
  // hit the line itself. They come last in the SVG to lie on top, and the HTML layer above lets
  // pointer events through.
  return (
    <div className="flex flex-col gap-1">
      {showLegend && (
        <ul className="flex flex-wrap gap-x-5 gap-y-1 text-xs font-semibold">
          {series.map((line) => (
            <li key={line.name} className="min-w-0">
              <SeriesName {...line} />
            </li>
          ))}
        </ul>
      )}
      <div className="relative">
        <svg
          role="img"
          aria-label={description.join('. ') || 'Empty chart'}
          viewBox={`0 0 ${WIDTH} ${height}`}
          preserveAspectRatio="none"
          height={height}
          className="w-full **:[vector-effect:non-scaling-stroke]"
          // A finger leaves as soon as it lifts, and its tooltip should stay to be read.
          onPointerLeave={({ pointerType }) => pointerType !== 'touch' && setHovered(null)}
        >
          {[0, 0.25, 0.5, 0.75, 1].map((fraction) => (
            <path
              key={fraction}
              d={`M ${MARGIN_X} ${y(fraction * top)} h ${PLOT_WIDTH}`}
              strokeDasharray={fraction > 0 ? '4 6' : undefined}
              className="stroke-line"
            />
          ))}
          {drawn.map(({ name, color, points }, n) => {
            // Each line is uncovered from left to right by a clip rectangle that grows to the full
            // width. The tinted area reuses the same path and closes it along the baseline, so its
            // edge matches the line exactly.
            const line = smoothPath(points.map((value, i) => [x(i), y(value)]));
            if (!line) return null;
            return (
              <g key={name} clipPath={`url(#${id}-reveal-${n})`}>
                <clipPath id={`${id}-reveal-${n}`}>
                  <motion.rect
                    height={height}
                    initial={{ width: 0 }}
                    animate={{ width: WIDTH }}
                    transition={drawIn(1.1, n * 0.08)}
                  />
                </clipPath>
                <linearGradient id={`${id}-fill-${n}`} x2="0" y2="1">
                  <stop stopColor={color} stopOpacity={0.18} />
                  <stop offset="1" stopColor={color} stopOpacity={0} />
                </linearGradient>
                <path
                  d={`${line} L ${x(points.length - 1)} ${baseline} L ${x(0)} ${baseline} Z`}
                  fill={`url(#${id}-fill-${n})`}
                />
                <path d={line} fill="none" stroke={color} strokeWidth={2.6} strokeLinecap="round" />
              </g>
            );
          })}
          {hovered !== null && (
            <path
              d={`M ${x(hovered)} ${MARGIN_Y} V ${baseline}`}
              strokeDasharray="3 4"
              className="stroke-muted"
            />
          )}
          {labels.map((label, i) => (
            <rect
              key={label}
              x={x(i) - PLOT_WIDTH / labels.length / 2}
              width={PLOT_WIDTH / labels.length}
              height={height}
              fill="transparent"
              onPointerEnter={() => setHovered(i)}
            />
          ))}
        </svg>
        {/* Markers and text are HTML, which the stretching doesn't distort. */}
        <div className="pointer-events-none absolute inset-0">
          {marked !== null &&
            drawn.map(({ name, color, points }) => (
              <span
                key={name}
                style={{ left: left(marked), top: y(points[marked] ?? 0), borderColor: color }}
                className="absolute size-3 -translate-1/2 rounded-full border-[2.5px] bg-surface"
              />
            ))}
          {drawn.length === 0 && (
            <p className="absolute top-1/2 left-1/2 -translate-1/2 bg-surface px-3 text-center text-muted">
              {emptyText}
            </p>
          )}
          {drawn.length > 0 && hovered !== null && (
            <div
              role="tooltip"
              style={{
                left: left(hovered),
                translate: isNearRight(hovered) ? '-108%' : '8%',
              }}
              className="absolute top-2 grid w-max max-w-64 gap-1 rounded-field border border-line bg-surface px-3 py-2 text-xs shadow-pop"
            >
              <b>{labels[hovered]}</b>
              {drawn.map((line) => (
                <p key={line.name} className="flex min-w-0 justify-between gap-4">
                  <SeriesName {...line} />
                  <b>{money(line.points[hovered])}</b>
                </p>
              ))}
            </div>
          )}
        </div>
      </div>
      <div aria-hidden="true" className="relative h-4 text-xs">
        {labels.map((label, i) => (
          <span
            key={label}
            hidden={labels.length > MAX_LABELS && i % 2 === 1}
            style={{ left: left(i) }}
            className={cx(
              'absolute -translate-x-1/2',
              i === hovered ? 'font-semibold text-ink' : 'text-muted',
            )}
          >
            {label}
          </span>
        ))}
      </div>
    </div>
  );
}

/**
 * Used by both the legend and the tooltip. A long name is cut off with an ellipsis, so it can't
 * push the amount beside it out of the tooltip.
 */
function SeriesName({ name, color }: Series) {
  return (
    <span className="flex min-w-0 items-center gap-2">
      <span style={{ background: color }} className="size-2.5 shrink-0 rounded-full" />
      <span className="truncate">{name}</span>
    </span>
  );
}
