// The small numbers on the navigation's icons.
import type { ReactNode } from 'react';
import { useCart } from '../../features/cart/cart';
import { countItems } from '../../features/cart/lines';
import { num } from '../../lib/format';
import { cx } from '../../ui';
import { useCounts } from './counts';
import type { NavBadge as Name } from './navigation';

const capped = (count: number) => (count > 99 ? '99+' : String(count));

/** Each badge subscribes to its own count, so a change re-renders only that badge. */
const BADGES = {
  cart: ({ className }) => {
    const items = useCart(({ lines }) => countItems(lines));
    return <Bubble className={className} count={items} text={num(items)} title="On the ticket" />;
  },
  credit: ({ className }) => {
    const count = useCounts((counts) => counts.credit);
    return (
      <Bubble className={className} count={count} text={capped(count)} title="Bills to be paid" />
    );
  },
  kitchen: ({ className }) => {
    const count = useCounts((counts) => counts.kitchen);
    return (
      <Bubble
        className={className}
        count={count}
        text={capped(count)}
        title="Orders waiting"
        isUrgent
      />
    );
  },
  stock: ({ className }) => {
    const count = useCounts((counts) => counts.stock);
    return (
      <Bubble
        className={className}
        count={count}
        text={capped(count)}
        title="Low on stock or near expiry"
      />
    );
  },
} satisfies Record<Name, (props: { className: string }) => ReactNode>;

export function NavBadge({ name, className }: { name: Name; className: string }) {
  const Badge = BADGES[name];
  return <Badge className={className} />;
}

interface BubbleProps {
  count: number;
  text: string;
  title: string;
  className: string;
  isUrgent?: boolean;
}

function Bubble({ count, text, title, className, isUrgent }: BubbleProps) {
  if (count <= 0) return null;
  return (
    <span
      key={text}
      title={title}
      className={cx(
        'pop grid h-4.5 min-w-4.5 place-items-center rounded-full px-1 text-2xs leading-none font-bold',
        isUrgent ? 'bg-danger text-on-danger' : 'bg-warn-soft text-warn',
        'group-aria-[current=page]:bg-paper group-aria-[current=page]:text-on-paper',
        className,
      )}
    >
      {text}
    </span>
  );
}

/** Positions a badge at the top right of an entry's icon. */
export const ON_ICON = 'absolute -top-2 left-3.5 low:-top-1';
