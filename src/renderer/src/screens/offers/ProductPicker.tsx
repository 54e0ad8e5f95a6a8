// A list of products to tick, each with its quantity, and a summary of the ticked ones.
import type { Product } from '@shared/routes/catalog';
import { money } from '../../lib/format';
import { type Column, cx, DataTable, IconButton, Input, TitleCell } from '../../ui';
import type { FormItem } from './offer-form';

export type PickableProduct = Pick<Product, 'id' | 'name' | 'price'>;
export type Catalogue = ReadonlyMap<string, PickableProduct>;

interface ProductPickerProps {
  catalogue: Catalogue;
  /** The products that match the search. */
  matches: readonly PickableProduct[];
  items: readonly FormItem[];
  onChange: (items: FormItem[]) => void;
  /** For the products that are given away. */
  free?: boolean;
}

export function ProductPicker({ catalogue, matches, items, onChange, free }: ProductPickerProps) {
  const itemOf = (id: string) => items.find(({ productId }) => productId === id);
  const untick = (id: string) => onChange(items.filter(({ productId }) => productId !== id));
  const setQty = (id: string, qty: string) =>
    onChange(items.map((item) => (item.productId === id ? { ...item, qty } : item)));

  const column: Column<PickableProduct> = {
    header: 'Product',
    className: 'h-12! py-0!',
    cell({ id, name, price }) {
      const item = itemOf(id);
      return (
        <div className="flex items-center gap-3">
          <label className="flex h-11 min-w-0 flex-1 cursor-pointer items-center gap-3">
            <input
              type="checkbox"
              aria-label={`${free ? 'Free' : 'Select'} ${name}`}
              className="shrink-0"
              checked={item !== undefined}
              onChange={() =>
                item ? untick(id) : onChange([...items, { productId: id, qty: '1' }])
              }
            />
            <div title={name} className="min-w-0 flex-1">
              <TitleCell title={name} detail={!free && money(price)} />
            </div>
          </label>
          {item && (
            <Input
              type="number"
              aria-label={`${free ? 'Free quantity' : 'Quantity'} of ${name}`}
              min={0.001}
              step="any"
              className="w-20 [&_input]:h-9"
              value={item.qty}
              onChange={({ target }) => setQty(id, target.value)}
            />
          )}
        </div>
      );
    },
  };

  return (
    <>
      {matches.length === 0 ? (
        <p className="rounded-card border border-line py-8 text-center text-muted">
          No products found.
        </p>
      ) : (
        <DataTable
          label={free ? 'Free products' : 'Purchased products'}
          columns={[column]}
          rows={matches}
          rowKey={({ id }) => id}
          rowClassName={({ id }) => itemOf(id) && 'bg-brand-soft'}
          className={cx(
            'shadow-none [&_thead]:hidden',
            free ? 'max-h-54' : 'max-h-78 low:max-h-66',
          )}
        />
      )}
      {/* A ticked product may be hidden by the search, or no longer be in the catalogue at all. */}
      <ul className="flex flex-wrap gap-2 empty:hidden">
        {items.map(({ productId, qty }) => {
          const product = catalogue.get(productId);
          const name = product?.name ?? 'Unavailable product';
          return (
            <li
              key={productId}
              className={cx(
                'flex max-w-72 items-center rounded-full pl-3.5 text-xs font-semibold',
                product ? 'bg-brand-soft text-brand-ink' : 'bg-danger-soft text-danger',
              )}
            >
              <span className="truncate">
                {qty || 0} × {name}
              </span>
              <IconButton
                icon="x"
                size="sm"
                variant="plain"
                label={`Remove ${name}`}
                onClick={() => untick(productId)}
              />
            </li>
          );
        })}
      </ul>
    </>
  );
}
