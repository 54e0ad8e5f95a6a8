// How many digits of a PIN were typed, without showing them.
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
    <div
      role="img"
      aria-label={`${Math.min(filled, length)} of ${length} digits entered`}
      className={cx('flex justify-center gap-3.5', error && 'shake')}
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
    </div>
  );
}
