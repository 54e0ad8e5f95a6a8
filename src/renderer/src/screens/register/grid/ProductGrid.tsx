// The product side of the register: search, categories and tiles.

import { profileFor } from '@shared/business';
import type { Product } from '@shared/routes/catalog';
import { memo, useCallback, useDeferredValue, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { rememberTicket } from '../../../features/cart/turns';
import { RatesButton } from '../../../features/jewellery';
import { useSearchFocus } from '../../../features/scan/use-search-focus';
import { api } from '../../../lib/api';
import { missingCatalogueNote, toast, useApp } from '../../../state';
import { Button, EmptyState, LoadFailed, Skeleton } from '../../../ui';
import { focusFirst, moveByArrows } from './arrow-keys';
import { CategoryCards } from './CategoryCards';
import { ProductTile } from './ProductTile';
import { SearchBox } from './SearchBox';
import { findProducts, useCategories, useProducts } from './use-products';
import '../register.css';

export interface ProductGridProps {
  /** Must be a stable function, or every tile re-renders. */
  onPick: (product: Product) => void;
  /** Opens the camera scanner. Omit to hide its button. */
  onOpenScanner?: () => void;
  /** A dialog is open, so the search box must not take the focus. */
  busy?: boolean;
}

export function ProductGrid({ onPick, onOpenScanner, busy }: ProductGridProps) {
  const businessType = useApp((app) => app.settings?.businessType ?? 'retail');
  const hasCamera = useApp((app) => app.settings?.visionEnabled === 1);
  const revision = useApp((app) => app.sync?.catalogRev ?? 0);
  const tick = useApp((app) => app.refreshTick);
  const hasRates = profileFor(businessType).jewellery === true;
  const bumpRefresh = useApp((app) => app.bumpRefresh);
  const [categoryId, setCategoryId] = useState<string | null>(null);
  const [search, setSearch] = useState('');
  const box = useRef<HTMLInputElement>(null);
  const tiles = useRef<HTMLDivElement>(null);
  useSearchFocus(box, lookUp, busy);

  const onExactCode = useCallback(
    (product: Product) => {
      onPick(product);
      setSearch('');
    },
    [onPick],
  );
  const categories = useCategories(businessType, revision, tick);
  const query = { businessType, categoryId, search, revision, tick, onExactCode };
  const { list, loading } = useProducts(query);

  async function lookUp(term: string) {
    if (!term) return;
    // Results for an earlier search would add the wrong product.
    const shown = list.term === term && list.categoryId === categoryId ? list.items : null;
    setSearch('');
    const onItsTicket = rememberTicket();
    const hit = await api.catalog.byBarcode(term).catch(() => null);
    if (hit) return onItsTicket(() => onPick(hit));
    const found =
      shown ?? (await findProducts({ businessType, categoryId, term }).catch(() => null));
    const [only, ...others] = found ?? [];
    if (only && others.length === 0) return onPick(only);
    if (box.current?.value === '') {
      // Restore and select the text synchronously, so that the next input replaces it.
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
      <div className="flex shrink-0 gap-2.5 px-5 pt-4 pb-2.5 low:pt-2.5 low:pb-1.5 narrow:px-3 narrow:pt-3">
        <SearchBox
          ref={box}
          value={search}
          onChange={setSearch}
          onEnter={() => lookUp(search.trim())}
          onDown={() => focusFirst(tiles.current)}
        />
        {hasRates && <RatesButton onSaved={bumpRefresh} />}
        {onOpenScanner && hasCamera && <ScanButton onClick={onOpenScanner} isCrowded={hasRates} />}
      </div>
      <CategoryCards categories={categories} active={categoryId} onChoose={setCategoryId} />
      <div
        ref={tiles}
        // An opaque scroller gets its own layer, so it is painted and scrolled apart from the page.
        className="soft-top min-h-0 flex-1 overflow-y-auto overscroll-contain bg-bg contain-strict px-5 pt-2.5 pb-5 low:pt-1.5 narrow:px-3"
      >
        {list.items.length > 0 ? (
          <Tiles items={list.items} listKey={`${list.categoryId} ${list.term}`} onPick={onPick} />
        ) : loading ? (
          <Placeholders />
        ) : list.error ? (
          <LoadFailed error={list.error} onRetry={bumpRefresh} />
        ) : (
          <NothingFound search={search} onClear={() => setSearch('')} />
        )}
      </div>
    </div>
  );
}

const COLUMNS =
  'grid grid-cols-[repeat(auto-fill,minmax(168px,1fr))] gap-3 low:grid-cols-[repeat(auto-fill,minmax(150px,1fr))] low:gap-2.5';

/** Enough tiles to fill a large screen. */
const FIRST_TILES = 32;

interface TilesProps {
  items: readonly Product[];
  /** A new value replays the entrance animation. */
  listKey: string;
  onPick: (product: Product) => void;
}

const Tiles = memo(function Tiles({ items, listKey, onPick }: TilesProps) {
  const [shown, setShown] = useState({ listKey, turn: 0 });
  if (shown.listKey !== listKey) setShown({ listKey, turn: 1 - shown.turn });
  // Render the first screenful immediately and the rest at low priority.
  const showAll = useDeferredValue(listKey, null) === listKey;
  return (
    <ul
      aria-label="Products"
      data-turn={shown.turn}
      className={`tiles ${COLUMNS}`}
      onKeyDown={moveByArrows}
    >
      {(showAll ? items : items.slice(0, FIRST_TILES)).map((product, i) => (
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
        <Skeleton key={i} className="h-62 rounded-tile low:h-32" />
      ))}
    </div>
  );
}

function NothingFound({ search, onClear }: { search: string; onClear: () => void }) {
  const missing = useApp(({ sync }) => missingCatalogueNote(sync));
  if (!search) {
    return (
      <EmptyState
        icon="box"
        title="No products in this category"
        detail={missing ?? 'Add products from the Stock screen, or import a supplier spreadsheet.'}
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

function ScanButton({ onClick, isCrowded }: { onClick: () => void; isCrowded: boolean }) {
  const isTablet = api.android.isAndroid();
  return (
    <Button
      variant="primary"
      icon="camera"
      aria-label={`${isTablet ? '' : 'Camera scan: '}Scan barcode with camera`}
      onClick={onClick}
      className="h-12 low:h-11"
    >
      {isTablet ? (
        'Scan barcode'
      ) : (
        <span className={isCrowded ? 'max-xl:hidden' : 'max-lg:hidden'}>Camera scan</span>
      )}
    </Button>
  );
}
