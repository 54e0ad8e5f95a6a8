// A product tile. Tapping it adds the product, or explains why it can't be sold.
import type { Product } from '@shared/routes/catalog';
import { shelfCode, shelfLabel } from '@shared/shelf';
import { memo, useState } from 'react';
import { ProductArt } from '../../../features/product-art';
import { money, num } from '../../../lib/format';
import { shortageOf } from '../../../lib/shortage';
import { toast } from '../../../state';
import { Badge, type BadgeTone, cx, Icon } from '../../../ui';

/** A longer price needs the room of the plus sign. */
const MAX_SHORT_PRICE_LENGTH = 11;

interface TileState {
  badge?: [tone: BadgeTone, text: string];
  /** Why a tap is refused. */
  refusal?: [title: string, detail: string];
}

function tileState(product: Product): TileState {
  const { name, unavailable } = product;
  if (unavailable) {
    return {
      badge: ['danger', 'Not available'],
      refusal: [
        `${name} is not available now.`,
        'The kitchen has switched it off. It comes back when they switch it on.',
      ],
    };
  }
  const shortage = shortageOf(product);
  if (shortage === 'out') {
    return {
      badge: ['danger', 'Out of stock'],
      refusal: [`${name} is out of stock.`, 'Adjust the count in Stock if this is wrong.'],
    };
  }
  return shortage === 'low' ? { badge: ['warn', `${num(product.stockQty)} left`] } : {};
}

export interface ProductTileProps {
  product: Product;
  onPick: (product: Product) => void;
  /** Whether the Tab key stops here. */
  tabStop: boolean;
}

export const ProductTile = memo(function ProductTile(props: ProductTileProps) {
  const { product, onPick, tabStop } = props;
  const [taps, setTaps] = useState(0);
  const { badge, refusal } = tileState(product);
  const place = shelfCode(product);
  const price = money(product.price);

  function tap() {
    if (refusal) {
      toast.warn(...refusal);
      return;
    }
    setTaps(taps + 1);
    onPick(product);
  }

  return (
    <button
      type="button"
      tabIndex={tabStop ? 0 : -1}
      data-ring={taps > 0 ? taps % 2 : undefined}
      onClick={tap}
      className={cx(
        'control relative flex h-full w-full flex-col rounded-tile border border-line bg-surface p-2.5 text-left shadow-card low:p-1.5',
        refusal
          ? 'cursor-not-allowed! bg-raised! text-muted'
          : 'tile press text-ink hover:-translate-y-0.5 hover:shadow-pop',
      )}
    >
      <span className="relative block aspect-square w-full low:aspect-auto low:h-14">
        <ProductArt
          name={product.name}
          imagePath={product.imagePath}
          rounded="rounded-field"
          className={cx('size-full', refusal && 'opacity-45 grayscale')}
        />
        {badge && (
          <Badge tone={badge[0]} className="absolute top-2 left-2 low:top-1 low:left-1">
            {badge[1]}
          </Badge>
        )}
        {product.hasVector === 1 && (
          <span
            title="Taught to the camera"
            className="absolute top-2 right-2 low:top-1 low:right-1 grid size-5.5 place-items-center rounded-full bg-surface/85 text-muted"
          >
            <Icon name="camera" size={12} />
          </span>
        )}
      </span>
      <span className="mt-2 line-clamp-2 px-1 leading-snug low:mt-1 low:leading-tight font-semibold break-words">
        {product.name}
      </span>
      <span className="mt-auto flex w-full items-end justify-between gap-2 px-1 pt-1 low:pt-0.5">
        <span className="min-w-0">
          <span className="block text-base leading-7 font-bold low:leading-6">{price}</span>
          {(product.prepMinutes || place) && (
            <span className="flex flex-wrap gap-1 pb-0.5 low:gap-x-2 low:pb-0 low:*:h-3.5 low:*:border-0 low:*:bg-transparent low:*:px-0">
              {product.prepMinutes ? (
                <Badge tone="muted" icon="clock">
                  {product.prepMinutes} min
                </Badge>
              ) : null}
              {place && (
                <Badge
                  tone="muted"
                  icon="pin"
                  title={shelfLabel(product)}
                  className="max-w-full overflow-hidden"
                >
                  {place}
                </Badge>
              )}
            </span>
          )}
        </span>
        <span
          className={cx(
            'grid size-7 shrink-0 low:size-6 place-items-center rounded-full',
            refusal ? 'bg-ink/10 text-muted' : 'bg-brand-soft text-brand-ink',
            price.length > MAX_SHORT_PRICE_LENGTH && 'hidden',
          )}
        >
          <Icon name="plus" size={15} strokeWidth={2.4} />
        </span>
      </span>
    </button>
  );
});
