// A half-circle gauge with its value in the middle.
import { motion } from 'motion/react';
import { clampFraction, useDrawIn } from './drawing';

export interface RadialGaugeProps {
  value: number;
  max?: number;
  /** Shown instead of the value. */
  label?: string;
  sublabel?: string;
  size?: number;
}

export function RadialGauge({ value, max = 100, label, sublabel, size = 180 }: RadialGaugeProps) {
  const drawIn = useDrawIn();
  const radius = size / 2 - 16;
  const centreY = size / 2 + 6;
  const height = size * 0.72;
  const arc = `M 16 ${centreY} A ${radius} ${radius} 0 0 1 ${size - 16} ${centreY}`;
  const length = Math.PI * radius;
  const fraction = clampFraction(value / max);
  return (
    <div className="relative mx-auto" style={{ width: size, height }}>
      <svg
        aria-hidden="true"
        viewBox={`0 0 ${size} ${height}`}
        fill="none"
        strokeWidth={14}
        strokeLinecap="round"
      >
        <path d={arc} className="stroke-line" />
        {fraction > 0 && (
          <motion.path
            d={arc}
            strokeDasharray={length}
            initial={{ strokeDashoffset: length }}
            animate={{ strokeDashoffset: length * (1 - fraction) }}
            transition={drawIn(1.1)}
            className="stroke-brand"
          />
        )}
      </svg>
      <div className="absolute -inset-x-8 bottom-0 text-center">
        <motion.p
          initial={{ opacity: 0, scale: 0.85 }}
          animate={{ opacity: 1, scale: 1 }}
          transition={{ type: 'spring', stiffness: 320, damping: 22, delay: 0.2 }}
          className="text-4xl font-bold tracking-tight"
        >
          {label ?? value}
        </motion.p>
        {sublabel && <p className="mt-4 text-xs text-muted">{sublabel}</p>}
      </div>
    </div>
  );
}
