// A radar chart. The first axis points up and the others follow clockwise.
import { motion } from 'motion/react';
import type { Point } from './drawing';

const MAX_LABEL_LENGTH = 12;

export interface RadarChartProps {
  axes: readonly { label: string; value: number }[];
  size?: number;
}

function shorten(label: string): string {
  const letters = [...label];
  return letters.length > MAX_LABEL_LENGTH
    ? `${letters.slice(0, MAX_LABEL_LENGTH - 1).join('')}…`
    : label;
}

const closedPath = (points: readonly Point[]) =>
  `M ${points.map((point) => point.join(' ')).join(' L ')} Z`;

export function RadarChart({ axes, size = 260 }: RadarChartProps) {
  const centre = size / 2;
  const corners = [...Array(Math.max(3, axes.length)).keys()];
  const top = Math.max(1, ...axes.map(({ value }) => value));

  function pointAt(corner: number, ratio: number): Point {
    const angle = (2 * Math.PI * corner) / corners.length - Math.PI / 2;
    const distance = (centre - 40) * ratio;
    return [centre + Math.cos(angle) * distance, centre + Math.sin(angle) * distance];
  }

  const shape = axes.map(({ label, value }, i) => ({
    label,
    at: pointAt(i, Math.max(0, value) / top),
  }));
  return (
    <svg
      role="img"
      aria-label={`Comparison of ${axes.map(({ label }) => label).join(', ')}`}
      viewBox={`0 0 ${size} ${size}`}
      width={size}
      className="mx-auto max-w-full overflow-visible"
    >
      {[1, 0.75, 0.5, 0.25].map((ratio) => (
        <path
          key={ratio}
          d={closedPath(corners.map((corner) => pointAt(corner, ratio)))}
          className={ratio === 1 ? 'fill-raised stroke-line' : 'fill-none stroke-line'}
        />
      ))}
      {axes.map(({ label }, i) => {
        const [x, y] = pointAt(i, 1.2);
        return (
          <g key={label}>
            <path
              d={`M ${centre} ${centre} L ${pointAt(i, 1).join(' ')}`}
              className="stroke-line"
            />
            <text
              x={x}
              y={y}
              textAnchor="middle"
              dominantBaseline="middle"
              fontSize={9.5}
              strokeWidth={3}
              paintOrder="stroke"
              className="fill-muted stroke-surface font-semibold"
            >
              {shorten(label)}
            </text>
          </g>
        );
      })}
      <motion.g
        initial={{ opacity: 0, scale: 0.7 }}
        animate={{ opacity: 1, scale: 1 }}
        transition={{ type: 'spring', stiffness: 180, damping: 22 }}
        style={{ transformBox: 'view-box' }}
      >
        <path
          d={closedPath(shape.map(({ at }) => at))}
          strokeWidth={2.2}
          strokeLinejoin="round"
          className="fill-brand/16 stroke-brand"
        />
        {shape.map(({ label, at: [x, y] }) => (
          <circle key={label} cx={x} cy={y} r={3.4} className="fill-brand" />
        ))}
      </motion.g>
    </svg>
  );
}
