// Finding a product: by typing, by scanning, by category, by its picture.

import type { Product } from '@shared/routes/catalog';
import { memo, useCallback, useDeferredValue, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { useSearchFocus } from '../../../features/scan/use-search-focus';
import { api } from '../../../lib/api';
import { toast, useApp } from '../../../state';
import { Button, EmptyState, Skeleton } from '../../../ui';
import { focusFirst, moveByArrows } from './arrow-keys';
import { CategoryCards } from './CategoryCards';
import { ProductTile } from './ProductTile';
import { SearchBox } from './SearchBox';
import { findProducts, useCategories, useProducts } from './use-products';
import '../register.css';

export interface ProductGridProps {
  /** The caller decides what a pick does. It must stay the same function, or every tile redraws. */
  onPick: (product: Product) => void;
  /** Opens the camera; without it there is no button for it. */
  onOpenScanner?: () => void;
  /** A dialog of the page is open: the search box waits. */
  busy?: boolean;
}

export function ProductGrid({ onPick, onOpenScanner, busy }: ProductGridProps) {
  const businessType = useApp((app) => app.settings?.businessType ?? 'retail');
  const revision = useApp((app) => app.sync?.catalogRev ?? 0);
  const tick = useApp((app) => app.refreshTick);
  const [categoryId, setCategoryId] = useState<string | null>(null);
  const [search, setSearch] = useState('');
  const box = useRef<HTMLInputElement>(null);
  const tiles = useRef<HTMLDivElement>(null);
  useSearchFocus(box, busy);

  const onExactCode = useCallback(
    (product: Product) => {
      onPick(product);
      setSearch('');
    },
    [onPick],
  );
  const categories = useCategories(businessType, revision, tick);
  const question = { businessType, categoryId, search, revision, tick, onExactCode };
  const { list, loading } = useProducts(question);

  async function enter() {
    const term = search.trim();
    if (!term) return;
    // A list that was loaded for an older text would put the wrong product on the ticket.
    const shown = list.term === term && list.categoryId === categoryId ? list.items : null;
    setSearch('');
    const hit = await api.catalog.byBarcode(term).catch(() => null);
    if (hit) return onPick(hit);
    const found =
      shown ?? (await findProducts({ businessType, categoryId, term }).catch(() => null));
    const [only, ...others] = found ?? [];
    if (only && others.length === 0) return onPick(only);
    if (box.current?.value === '') {
      // Selected in the same moment, so that the next scan takes its place as a whole.
      flushSync(() => setSearch(term));
      box.current.select();
    }
    if (found?.length === 0) {
      const detail = 'Check the code, or add the product from the Stock screen.';
      toast.warn(`Nothing matches “${term}”.`, detail);
    }
  }

  return (
    <div className="flex min-h-0 flex-1 flex-col">
      <div className="flex shrink-0 gap-2.5 px-5 pt-4 pb-2.5 narrow:px-3 narrow:pt-3">
        <SearchBox
          ref={box}
          value={search}
          onChange={setSearch}
          onEnter={enter}
          onDown={() => focusFirst(tiles.current)}
        />
        {onOpenScanner && <ScanButton onClick={onOpenScanner} />}
      </div>
      <CategoryCards categories={categories} active={categoryId} onChoose={setCategoryId} />
      <div
        ref={tiles}
        className="soft-top min-h-0 flex-1 overflow-y-auto overscroll-contain px-5 pt-2.5 pb-5 narrow:px-3"
      >
        {list.items.length > 0 ? (
          <Tiles items={list.items} entry={`${list.categoryId} ${list.term}`} onPick={onPick} />
        ) : loading ? (
          <Placeholders />
        ) : (
          <NothingFound search={search} onClear={() => setSearch('')} />
        )}
      </div>
    </div>
  );
}

const COLUMNS = 'grid grid-cols-[repeat(auto-fill,minmax(168px,1fr))] gap-3';

/** Enough for a large screen. */
const FIRST_TILES = 32;

interface TilesProps {
  items: readonly Product[];
  /** Another one lets the tiles enter again. */
  entry: string;
  onPick: (product: Product) => void;
}

const Tiles = memo(function Tiles({ items, entry, onPick }: TilesProps) {
  const [shown, setShown] = useState({ entry, turn: 0 });
  if (shown.entry !== entry) setShown({ entry, turn: 1 - shown.turn });
  // What fits on the screen is drawn at once; the rest gives way to every tap.
  const isDrawn = useDeferredValue(entry, null) === entry;
  return (
    <ul
      aria-label="Products"
      data-turn={shown.turn}
      className={`tiles ${COLUMNS}`}
      onKeyDown={moveByArrows}
    >
      {(isDrawn ? items : items.slice(0, FIRST_TILES)).map((product, i) => (
        <li key={product.id} style={{ animationDelay: `${i * 14}ms` }}>
          <ProductTile product={product} onPick={onPick} tabStop={i === 0} />
        </li>
      ))}
    </ul>
  );
});

function Placeholders() {
  return (
    <div className={COLUMNS}>
      {Array.from({ length: 12 }, (_, i) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the placeholders are all alike
        <Skeleton key={i} className="h-62 rounded-tile" />
      ))}
    </div>
  );
}

function NothingFound({ search, onClear }: { search: string; onClear: () => void }) {
  if (!search) {
    return (
      <EmptyState
        icon="box"
        title="No products in this category"
        detail="Add products from the Stock screen, or import a supplier spreadsheet."
      />
    );
  }
  return (
    <EmptyState
      icon="search"
      title={`Nothing matches “${search}”`}
      detail="Try a shorter search, or scan the item with the camera to find it visually."
      action={<Button onClick={onClear}>Clear search</Button>}
    />
  );
}

function ScanButton({ onClick }: { onClick: () => void }) {
  const isTablet = window.api.platform === 'android';
  return (
    <Button
      variant="primary"
      icon="camera"
      aria-label="Scan barcode with camera"
      onClick={onClick}
      className="h-12"
    >
      {isTablet ? 'Scan barcode' : <span className="max-lg:hidden">Camera scan</span>}
    </Button>
  );
}
