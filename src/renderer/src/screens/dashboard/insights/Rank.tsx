// A place in a ranking, in a small circle. The first is highlighted.
import { cx } from '../../../ui';

export function Rank({ index }: { index: number }) {
  return (
    <span
      className={cx(
        'grid size-6 shrink-0 place-items-center rounded-full text-2xs font-bold',
        index === 0 ? 'bg-brand text-on-brand' : 'border border-line bg-raised text-muted',
      )}
    >
      {index + 1}
    </span>
  );
}
