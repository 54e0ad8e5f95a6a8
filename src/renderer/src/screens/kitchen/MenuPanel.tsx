// The kitchen's view of the menu: stock, cooking times, and which dishes can be made now.
import type { Product } from '@shared/routes/catalog';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { api } from '../../lib/api';
import { shortageOf } from '../../lib/shortage';
import { toastFailure, useLoad } from '../../state';
import { EmptyState, Loaded, LoadingNote, SearchField, Segmented } from '../../ui';
import { MENU_COLUMNS, MenuRow } from './MenuRow';

const MAX_DISHES = 2000;
/** Rendering the longest menu at once would freeze the page for a second. */
const ROWS_PER_STEP = 60;

const FILTERS = [
  { label: 'Everything', keeps: () => true },
  { label: 'Not available', keeps: ({ unavailable }: Product) => unavailable },
  { label: 'Low stock', keeps: (dish: Product) => shortageOf(dish) !== null },
];

export function MenuPanel() {
  const [search, setSearch] = useState('');
  const [filter, setFilter] = useState(0);
  const [rowCount, setRowCount] = useState(ROWS_PER_STEP);
  const menu = useLoad(loadMenu, [], { live: true });

  async function loadMenu(): Promise<Product[]> {
    try {
      return (await api.catalog.products({ limit: MAX_DISHES })).items;
    } catch (error) {
      if (!menu.data) toastFailure(error, 'Could not load the menu.');
      throw error;
    }
  }

  const dishes = menu.data ?? [];
  const term = search.trim().toLowerCase();
  const shown = dishes.filter(
    (dish) =>
      FILTERS[filter]?.keeps(dish) &&
      [dish.name, dish.categoryName].some((text) => text?.toLowerCase().includes(term)),
  );

  return (
    <>
      <div data-toolbar className="flex flex-wrap items-center gap-2.5">
        <SearchField placeholder="Find a dish or category..." value={search} onChange={setSearch} />
        <Segmented
          aria-label="Filter"
          className="narrow:w-full narrow:*:flex-auto narrow:*:px-1.5 narrow:*:text-xs"
          value={filter}
          onChange={setFilter}
          options={FILTERS.map(({ label, keeps }, value) => ({
            value,
            label: `${label} (${dishes.filter(keeps).length})`,
          }))}
        />
      </div>
      <p className="-mt-1 text-xs text-muted">
        Stock is this branch's and is changed in Stock by a manager. Here you set what the kitchen
        can make now and how long each dish takes.
      </p>
      <Loaded
        load={menu}
        placeholder={<LoadingNote>Loading the menu...</LoadingNote>}
        isEmpty={() => shown.length === 0}
        empty={
          <EmptyState
            icon="coffee"
            title="Nothing to show"
            detail={
              dishes.length > 0
                ? 'Nothing matches this filter.'
                : 'Add products in Stock to see them here.'
            }
          />
        }
      >
        {() => (
          <div className="shrink-0 overflow-clip rounded-card border border-line bg-surface shadow-card">
            <div
              aria-hidden="true"
              className={`${MENU_COLUMNS} sticky top-0 z-1 h-10 border-b border-line bg-raised caption text-muted max-md:hidden`}
            >
              <span>Dish</span>
              <span>Stock</span>
              <span>Cooking time</span>
              <span className="text-right">Available</span>
            </div>
            <ul aria-label="Menu" className="divide-y divide-line">
              {shown.slice(0, rowCount).map((dish) => (
                <MenuRow key={dish.id} dish={dish} setMenu={menu.setData} />
              ))}
            </ul>
            {shown.length > rowCount && (
              <WhenInView key={rowCount} onSeen={() => setRowCount(rowCount + ROWS_PER_STEP)} />
            )}
          </div>
        )}
      </Loaded>
    </>
  );
}

function WhenInView({ onSeen }: { onSeen: () => void }) {
  const marker = useRef<HTMLDivElement>(null);
  const seen = useEffectEvent(onSeen);
  useEffect(() => {
    const observer = new IntersectionObserver((entries) => {
      if (entries.some(({ isIntersecting }) => isIntersecting)) seen();
    });
    if (marker.current) observer.observe(marker.current);
    return () => observer.disconnect();
  }, []);
  // Overlaps the last rows, so that the next ones are there before the end is reached.
  return <div ref={marker} className="pointer-events-none -mt-200 h-200" />;
}
