// The products laid out by rack, row and column, as they sit in the shop.

import type { Product } from '@shared/routes/catalog';
import { plural } from '@shared/words';
import { Fragment } from 'react';
import { num } from '../../lib/format';
import { shortageOf } from '../../lib/shortage';
import { Card, cx, EmptyState } from '../../ui';

const MAX_UNPLACED_NAMES = 6;

const naturally = new Intl.Collator(undefined, { numeric: true, sensitivity: 'base' }).compare;

type Part = 'shelfRack' | 'shelfRow' | 'shelfCol';

const partOf = (product: Product, part: Part): string => product[part] ?? '—';

const namesOf = (products: readonly Product[], part: Part): string[] =>
  [...new Set(products.map((product) => partOf(product, part)))].sort(naturally);

const within = (products: readonly Product[], part: Part, name: string) =>
  products.filter((product) => partOf(product, part) === name);

const isPlaced = ({ shelfRack, shelfRow, shelfCol }: Product) =>
  Boolean(shelfRack || shelfRow || shelfCol);

interface ShelfMapProps {
  products: readonly Product[];
  /** The products are search results, and are highlighted. */
  searching: boolean;
  onOpen: (product: Product) => void;
}

export function ShelfMap(props: ShelfMapProps) {
  const { products, searching, onOpen } = props;
  const placed = products.filter(isPlaced);
  const unplaced = products.filter((product) => !isPlaced(product));
  if (placed.length === 0) {
    return (
      <EmptyState
        icon="pin"
        title={
          searching
            ? 'Nothing that matches is on a shelf yet'
            : 'No product has a shelf location yet'
        }
        detail="Open a product and fill in Where it sits — rack, row and column — and it appears on this map."
      />
    );
  }
  return (
    <>
      {namesOf(placed, 'shelfRack').map((rack) => (
        <Rack key={rack} {...props} name={rack} products={within(placed, 'shelfRack', rack)} />
      ))}
      {unplaced.length > 0 && (
        <p className="text-sm leading-loose text-muted">
          {plural(unplaced.length, 'product has', 'products have')} no shelf yet:{' '}
          {unplaced.slice(0, MAX_UNPLACED_NAMES).map((product, index) => (
            <Fragment key={product.id}>
              {index > 0 && ', '}
              <button
                type="button"
                onClick={() => onOpen(product)}
                className="control rounded-sm font-semibold text-brand-ink hover:underline"
              >
                {product.name}
              </button>
            </Fragment>
          ))}
          {unplaced.length > MAX_UNPLACED_NAMES && '…'}
        </p>
      )}
    </>
  );
}

function Rack({ name, products, searching, onOpen }: ShelfMapProps & { name: string }) {
  const rows = namesOf(products, 'shelfRow');
  const columns = namesOf(products, 'shelfCol');
  return (
    <Card role="region" aria-label={`Rack ${name}`} className="shrink-0">
      <header className="flex items-center gap-3">
        <span className="grid h-10 min-w-10 place-items-center rounded-field bg-brand-soft px-2 text-base font-bold text-brand-ink">
          {name}
        </span>
        <div>
          <h2 className="text-base font-bold">Rack {name}</h2>
          <p className="text-xs text-muted">
            {plural(products.length, 'product')} · {plural(rows.length, 'row')} ×{' '}
            {plural(columns.length, 'column')}
          </p>
        </div>
      </header>
      <div
        style={{ gridTemplateColumns: `auto repeat(${columns.length}, minmax(9rem, 18rem))` }}
        className="mt-3 grid justify-start gap-2 overflow-x-auto p-0.5 text-xs font-semibold text-muted"
      >
        <span />
        {columns.map((column) => (
          <span key={column} className="px-3">
            Column {column}
          </span>
        ))}
        {rows.map((row) => (
          <Fragment key={row}>
            <span className="self-center pr-2 whitespace-nowrap">Row {row}</span>
            {columns.map((column) => (
              <div
                key={column}
                className="flex min-h-14 flex-col gap-1 rounded-field border-dashed border-line empty:border"
              >
                {within(within(products, 'shelfRow', row), 'shelfCol', column).map((product) => (
                  <Slot key={product.id} {...{ product, searching, onOpen }} />
                ))}
              </div>
            ))}
          </Fragment>
        ))}
      </div>
    </Card>
  );
}

const SHORTAGE_CLASS = { out: 'text-danger', low: 'text-warn' };

function Slot(props: Omit<ShelfMapProps, 'products'> & { product: Product }) {
  const { product, searching, onOpen } = props;
  const shortage = shortageOf(product);
  return (
    <button
      type="button"
      onClick={() => onOpen(product)}
      className={cx(
        'control flex-1 rounded-field border px-3 py-2 text-left',
        searching
          ? 'border-brand bg-brand text-on-brand'
          : 'border-line bg-raised hover:border-brand/40',
      )}
    >
      <span className={cx('line-clamp-2 text-sm', !searching && 'text-ink')}>{product.name}</span>
      <span className={cx('font-medium', !searching && shortage && SHORTAGE_CLASS[shortage])}>
        {product.trackStock ? `${num(product.stockQty)} ${product.unit}` : 'Not counted'}
        {shortage && ` · ${shortage}`}
      </span>
    </button>
  );
}
