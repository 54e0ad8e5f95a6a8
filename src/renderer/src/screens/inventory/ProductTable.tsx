// The stock page's list of products.
import type { Product } from '@shared/routes/catalog';
import { shelfCode, shelfLabel } from '@shared/shelf';
import { warrantyText } from '@shared/warranty';
import { plural } from '@shared/words';
import { memo, useState } from 'react';
import { formatDay, joinFacts, money, num, unitCost } from '../../lib/format';
import { mediaUrl } from '../../lib/platform';
import { shortageOf } from '../../lib/shortage';
import { Badge, Button, type Column, cx, DataTable, Icon } from '../../ui';
import { expiryTone, marginClass, marginPct } from './stock-display';

interface ProductTableProps {
  products: readonly Product[];
  /** Scrolls its own rows instead of the page. */
  fill: boolean;
  onEdit: (product: Product) => void;
  onAdjust: (product: Product) => void;
}

const SHELF: Column<Product> = {
  header: 'Shelf',
  hideBelow: 'md',
  className: 'w-32',
  cell: (product) =>
    shelfCode(product) && (
      <Badge tone="muted" icon="pin" title={shelfLabel(product)}>
        {shelfCode(product)}
      </Badge>
    ),
};

const MARGIN: Column<Product> = {
  header: 'Margin',
  numeric: true,
  hideBelow: 'md',
  className: 'w-20',
  cell({ material, jewelPrice, price, cost }) {
    if (material || jewelPrice) return null;
    const margin = marginPct(price, cost);
    return <span className={cx('font-semibold', marginClass(margin))}>{Math.round(margin)}%</span>;
  },
};

const PRICE: Column<Product> = {
  header: 'Price',
  numeric: true,
  className: 'w-28 font-bold',
  cell: ({ material, price, cost }) =>
    material ? (
      <>
        <span className="text-xs font-normal text-muted">Cost</span> {unitCost(cost)}
      </>
    ) : (
      money(price)
    ),
};

// Memoised, so that typing in the search box doesn't render the rows again.
export const ProductTable = memo(function ProductTable(props: ProductTableProps) {
  const { products, fill, onEdit, onAdjust } = props;
  const columns: Column<Product>[] = [
    {
      header: 'Product',
      className: 'w-full',
      cell: (product) => <ProductName product={product} onClick={() => onEdit(product)} />,
    },
    ...(products.some(shelfCode) ? [SHELF] : []),
    ...(products.some(({ material, jewelPrice }) => !material && !jewelPrice) ? [MARGIN] : []),
    {
      header: 'On hand',
      numeric: true,
      className: 'w-36',
      cell: (product) => (
        // What isn't counted has no stock to adjust. The editor can turn the counting on.
        <OnHand
          product={product}
          onClick={() => (product.trackStock ? onAdjust : onEdit)(product)}
        />
      ),
    },
    PRICE,
    {
      header: 'Actions',
      hideHeader: true,
      // A tap on the name does the same.
      hideBelow: 'sm',
      numeric: true,
      className: 'w-20',
      cell: (product) => (
        <Button size="sm" aria-label={`Edit ${product.name}`} onClick={() => onEdit(product)}>
          Edit
        </Button>
      ),
    },
  ];
  return (
    <DataTable
      label="Products in stock"
      fill={fill}
      columns={columns}
      rows={products}
      rowKey={({ id }) => id}
      rowClassName={() => 'hover:bg-raised'}
      className="[&_th:first-child]:w-auto"
    />
  );
});

interface CellProps {
  product: Product;
  onClick: () => void;
}

function ProductName({ product, onClick }: CellProps) {
  const { name, expiryDate, warranty } = product;
  const photo = mediaUrl(product.imagePath);
  const details = [
    product.sku,
    product.barcode,
    product.categoryName,
    product.dealer,
    expiryDate && `exp ${formatDay(expiryDate)}`,
    warranty && warrantyText(warranty),
  ];
  const [missingPhoto, setMissingPhoto] = useState<string | null>(null);
  return (
    // Not a tab stop, because the row's "Edit" button does the same.
    <button
      type="button"
      tabIndex={-1}
      onClick={onClick}
      className="flex w-full cursor-pointer items-center gap-3 text-left outline-none"
    >
      <span className="grid size-11 shrink-0 place-items-center overflow-hidden rounded-field bg-ink/5 text-muted @max-lg:hidden">
        {photo && photo !== missingPhoto ? (
          <img
            src={photo}
            alt=""
            loading="lazy"
            decoding="async"
            className="size-11 object-cover"
            onError={() => setMissingPhoto(photo)}
          />
        ) : (
          <Icon name="box" size={20} />
        )}
      </span>
      <span className="min-w-0 flex-1">
        <span className="flex items-center gap-1.5 @max-lg:flex-wrap">
          <span title={name} className="mr-0.5 min-w-10 truncate font-semibold text-ink">
            {name}
          </span>
          <ProductBadges product={product} />
        </span>
        <span className="block truncate text-xs text-muted">{joinFacts(...details)}</span>
      </span>
    </button>
  );
}

function ProductBadges({ product }: { product: Product }) {
  const { material, unit, jewelPrice, recipe, hasVector } = product;
  const shortage = shortageOf(product);
  const expiry = expiryTone(product.expiryDate);
  return (
    <>
      {material === 1 && <Badge tone="muted">Material · per {unit}</Badge>}
      {jewelPrice && (
        <Badge>
          {jewelPrice.purity} · {jewelPrice.net.toFixed(3)} g
        </Badge>
      )}
      {recipe.length > 0 && <Badge tone="info">Uses {plural(recipe.length, 'material')}</Badge>}
      {shortage === 'out' && <Badge tone="danger">Out of stock</Badge>}
      {shortage === 'low' && <Badge tone="warn">Low</Badge>}
      {expiry?.tone === 'danger' && <Badge tone="danger">Expired</Badge>}
      {expiry?.tone === 'warn' && <Badge tone="warn">{expiry.text}</Badge>}
      {hasVector === 1 && <Badge icon="camera">Taught</Badge>}
    </>
  );
}

function OnHand({ product, onClick }: CellProps) {
  const { name, trackStock, stockQty, unit } = product;
  const level = trackStock ? `${num(stockQty)} ${unit}` : '—';
  return (
    <button
      type="button"
      title={trackStock ? 'Adjust stock' : 'Not counted'}
      aria-label={`${level}: ${trackStock ? `adjust stock of ${name}` : `${name} is not counted`}`}
      onClick={onClick}
      className={cx(
        'control reach -mr-3 inline-flex h-9 items-center gap-2 rounded-full px-3 font-semibold hover:bg-ink/5',
        shortageOf(product) === 'out' && 'text-danger',
      )}
    >
      {level}
      <Icon name={trackStock ? 'sliders' : 'pencil'} size={14} className="text-muted" />
    </button>
  );
}
