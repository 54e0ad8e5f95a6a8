// The row of categories above the products.

import type { Category } from '@shared/routes/catalog';
import { plural } from '@shared/words';
import { memo } from 'react';
import { CategoryMotif } from '../../../features/product-art';
import { cx, Icon, scrollSideways } from '../../../ui';
import { moveByArrows } from './arrow-keys';

export interface CategoryCardsProps {
  categories: readonly Category[];
  /** null means all products. */
  active: string | null;
  onChoose: (categoryId: string | null) => void;
}

interface Card {
  id: string | null;
  name: string;
  itemCount?: number;
  stockFlag: Category['stockFlag'];
}

const ALL: Card = { id: null, name: 'All items', stockFlag: 'available' };

export const CategoryCards = memo(function CategoryCards(props: CategoryCardsProps) {
  const { categories, active, onChoose } = props;
  const cards: Card[] = [ALL, ...categories.filter(({ itemCount }) => itemCount !== 0)];
  /** Falls back to "All items" when the active category has become empty and is hidden. */
  const tabStop = cards.find(({ id }) => id === active)?.id ?? null;
  return (
    <fieldset
      aria-label="Categories"
      onKeyDown={moveByArrows}
      onWheel={scrollSideways}
      className="flex min-w-0 shrink-0 gap-2.5 overflow-x-auto px-5 py-1 [scrollbar-width:none] narrow:px-3"
    >
      {cards.map((card) => (
        <CategoryCard
          key={card.id ?? 'all'}
          {...card}
          active={card.id === active}
          tabStop={card.id === tabStop}
          onChoose={() => onChoose(card.id)}
        />
      ))}
    </fieldset>
  );
});

interface CategoryCardProps extends Card {
  active: boolean;
  /** Whether the Tab key stops here. */
  tabStop: boolean;
  onChoose: () => void;
}

function CategoryCard(props: CategoryCardProps) {
  const { name, itemCount, stockFlag, active, tabStop, onChoose } = props;
  const restock = stockFlag === 'restock';
  return (
    <button
      type="button"
      aria-pressed={active}
      tabIndex={tabStop ? 0 : -1}
      onClick={onChoose}
      className={cx(
        'control press relative flex w-42 shrink-0 flex-col items-start overflow-hidden rounded-card border px-3.5 py-3 text-left low:py-1.5',
        active
          ? 'border-brand bg-brand text-on-brand'
          : 'border-line bg-surface text-ink hover:border-brand/50',
      )}
    >
      <span className="pointer-events-none absolute -right-13 -bottom-9 size-32.5 low:-right-6 low:-bottom-4 low:size-18">
        <CategoryMotif tone={active ? 'dark' : 'light'} />
      </span>
      <span
        className={cx(
          'relative flex h-5 items-center gap-1 rounded-full px-2 text-2xs font-semibold',
          restock ? 'low:absolute low:top-1.5 low:right-1.5 low:w-5 low:px-1' : 'low:sr-only',
          active
            ? 'bg-on-brand text-brand'
            : restock
              ? 'bg-danger-soft text-danger'
              : 'bg-brand-soft text-brand-ink',
        )}
      >
        {restock && <Icon name="warning" size={11} strokeWidth={2.2} />}
        <span className="low:sr-only">{restock ? 'Need to re-stock' : 'Available'}</span>
      </span>
      <span
        className={cx(
          'relative mt-2 w-full truncate font-semibold low:mt-0',
          restock && 'low:pr-4',
        )}
      >
        {name}
      </span>
      <span className={cx('relative text-xs', !active && 'text-muted')}>
        {itemCount === undefined ? 'Everything on sale' : plural(itemCount, 'item')}
      </span>
    </button>
  );
}
