// Loads the grid's products and categories.
import type { BusinessType } from '@shared/business';
import type { Category, Product } from '@shared/routes/catalog';
import { isSameJson } from '@shared/values';
import { useEffect, useEffectEvent, useState } from 'react';
import { api } from '../../../lib/api';
import { describeFailure, useApp } from '../../../state';

const SEARCH_DELAY_MS = 160;
const MAX_PRODUCTS = 300;
/** A shorter code could be the start of a longer one that is still being typed. */
const MIN_BARCODE_LENGTH = 6;

export interface ProductList {
  items: readonly Product[];
  /** The search term the list was loaded for; null before the first load. */
  term: string | null;
  categoryId: string | null;
  /** The key of the last query that finished. If it failed, `items` are from the one before. */
  queryKey: string | null;
  /** Why that query failed. */
  error?: string;
}

interface ProductQuery {
  businessType: BusinessType;
  categoryId: string | null;
  search: string;
  /** Increases when the catalogue or its prices change. */
  revision: number;
  /** Increases periodically, to pick up changes that send no notification. */
  tick: number;
  /** Called when the search text is exactly one product's barcode. */
  onExactCode: (product: Product) => void;
}

const EMPTY_LIST: ProductList = { items: [], term: null, categoryId: null, queryKey: null };

/**
 * All products as the register last showed them, by session. It opens with these while they are loaded
 * again, because quick taps on a placeholder would be lost.
 */
const lastShown = new WeakMap<object, ProductList>();

/** Reuses unchanged records, so that a refresh re-renders only the tiles that changed. */
function reuseUnchanged(before: readonly Product[], after: readonly Product[]): readonly Product[] {
  const known = new Map(before.map((product) => [product.id, product]));
  const items = after.map((product) => {
    const old = known.get(product.id);
    return old && isSameJson(old, product) ? old : product;
  });
  const same = items.length === before.length && items.every((item, i) => item === before[i]);
  return same ? before : items;
}

export const findProducts = async (query: {
  businessType?: BusinessType;
  categoryId?: string | null;
  term: string;
  limit?: number;
}): Promise<Product[]> => {
  const { term, limit = MAX_PRODUCTS, ...rest } = query;
  return (await api.catalog.products({ ...rest, search: term || undefined, limit })).items;
};

/** The only result, if the term is exactly its barcode. */
export function findExactBarcode(term: string, items: readonly Product[]): Product | null {
  const [only, ...others] = items;
  const exact = term.length >= MIN_BARCODE_LENGTH && others.length === 0 && only?.barcode === term;
  return exact ? only : null;
}

export function useProducts(props: ProductQuery): { list: ProductList; loading: boolean } {
  const { businessType, categoryId, revision, tick, onExactCode } = props;
  const term = props.search.trim();
  const queryKey = [businessType, categoryId, term, revision].join();
  const session = useApp((app) => app.session);
  const [list, setList] = useState(() => (session && lastShown.get(session)) ?? EMPTY_LIST);
  useEffect(() => {
    if (session && !list.categoryId && !list.term) {
      lastShown.set(session, { ...list, queryKey: null });
    }
  }, [session, list]);
  const withResults = ({ items }: ProductList, found: readonly Product[]): ProductList => ({
    items: reuseUnchanged(items, found),
    term,
    categoryId,
    queryKey,
  });

  const loadQuery = useEffectEvent(() => {
    // Already loaded, as when a search is typed and cleared within the debounce.
    if (list.queryKey === queryKey) return;
    let isCurrent = true;
    const load = async () => {
      try {
        const found = await findProducts({ businessType, categoryId, term });
        if (!isCurrent) return;
        const exact = findExactBarcode(term, found);
        if (exact) onExactCode(exact);
        else setList((before) => withResults(before, found));
      } catch (error) {
        // The request client has shown the error. Keep the current list.
        if (isCurrent)
          setList((before) => ({ ...before, queryKey, error: describeFailure(error) }));
      }
    };
    const timer = setTimeout(load, term ? SEARCH_DELAY_MS : 0);
    return () => {
      isCurrent = false;
      clearTimeout(timer);
    };
  });
  useEffect(() => loadQuery(), [queryKey, onExactCode]);

  const refresh = useEffectEvent(() => {
    findProducts({ businessType, categoryId, term }).then(
      // Ignore the response if the query has changed since.
      (found) =>
        setList((before) => (before.queryKey === queryKey ? withResults(before, found) : before)),
      // The request client shows the error, and what is shown stays.
      () => {},
    );
  });
  useEffect(() => {
    if (tick > 0) refresh();
  }, [tick]);

  return { list, loading: list.queryKey !== queryKey };
}

export function useCategories(
  businessType: BusinessType,
  revision: number,
  tick: number,
): readonly Category[] {
  const [categories, setCategories] = useState<readonly Category[]>([]);
  // `revision` and `tick` only trigger a reload.
  useEffect(() => {
    let isCurrent = true;
    api.catalog.categories(businessType).then(
      (loaded) => {
        if (isCurrent) setCategories((before) => (isSameJson(before, loaded) ? before : loaded));
      },
      // The request client shows the error, and what is shown stays.
      () => {},
    );
    return () => {
      isCurrent = false;
    };
  }, [businessType, revision, tick]);
  return categories;
}
