// How many digits of a PIN were typed, without showing them.
import { motion } from 'motion/react';
import { cx } from './cx';

export interface PinDotsProps {
  length: number;
  filled: number;
  error?: boolean;
  /** The class that colours a filled dot. */
  fill?: string;
}

export function PinDots({ length, filled, error = false, fill = 'bg-brand' }: PinDotsProps) {
  return (
    <motion.div
      role="img"
      aria-label={`${Math.min(filled, length)} of ${length} digits entered`}
      animate={error ? { x: [0, -9, 8, -6, 4, 0] } : { x: 0 }}
      transition={{ duration: 0.42 }}
      className="flex justify-center gap-3.5"
    >
      {Array.from({ length }, (_, i) => (
        <span
          // biome-ignore lint/suspicious/noArrayIndexKey: a dot is identified by its position
          key={i}
          className={cx(
            'size-4 rounded-full transition-[scale,background-color] duration-300 ease-snappy',
            i < filled ? 'scale-100' : 'scale-[0.82]',
            error ? 'bg-danger' : i < filled ? fill : 'bg-line',
          )}
        />
      ))}
    </motion.div>
  );
}
