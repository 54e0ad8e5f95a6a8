// Lays out the products and the ticket: side by side, or one at a time in a narrow window.
import { type ReactNode, useState } from 'react';
import { useCart } from '../../features/cart/cart';
import { countItems } from '../../features/cart/lines';
import { money, num } from '../../lib/format';
import { cx } from '../../ui';

export interface RegisterLayoutProps {
  products: ReactNode;
  ticket: ReactNode;
  /** The ticket takes the whole width. */
  billOnly: boolean;
}

type Side = 'products' | 'order';

export function RegisterLayout({ products, ticket, billOnly }: RegisterLayoutProps) {
  const [side, setSide] = useState<Side>('products');
  return (
    <div className="flex h-full min-h-0 flex-col">
      {!billOnly && <PanelSwitch side={side} onChange={setSide} />}
      <div className="flex min-h-0 flex-1">
        {!billOnly && (
          <div
            className={cx('flex min-w-0 flex-1 flex-col', side === 'order' && 'foot-nav:hidden')}
          >
            {products}
          </div>
        )}
        <div
          className={cx(
            'min-w-0',
            billOnly
              ? 'flex-1'
              : 'w-100 shrink-0 border-l border-line foot-nav:w-full foot-nav:border-l-0',
            !billOnly && side === 'products' && 'foot-nav:hidden',
          )}
        >
          {ticket}
        </div>
      </div>
    </div>
  );
}

function PanelSwitch({ side, onChange }: { side: Side; onChange: (side: Side) => void }) {
  const items = useCart(({ lines }) => countItems(lines));
  const total = useCart(({ totals }) => totals.total);
  const button = (own: Side, content: ReactNode) => (
    <button
      type="button"
      aria-pressed={side === own}
      onClick={() => onChange(own)}
      className="control press flex min-h-12 flex-1 flex-col items-center justify-center rounded-field text-sm leading-tight font-semibold text-muted aria-pressed:bg-brand aria-pressed:text-on-brand"
    >
      {content}
    </button>
  );
  return (
    <fieldset
      aria-label="Register panels"
      className="hidden shrink-0 gap-1.5 border-b border-line bg-surface p-1.5 foot-nav:flex"
    >
      {button('products', 'Products')}
      {button(
        'order',
        <>
          Order ({num(items)})<span className="text-xs font-medium">{money(total)}</span>
        </>,
      )}
    </fieldset>
  );
}
