// The products that the grid shows, always those of the latest question.

import type { BusinessType } from '@shared/business';
import type { Category, Product } from '@shared/routes/catalog';
import { useEffect, useEffectEvent, useState } from 'react';
import { api } from '../../../lib/api';

const TYPING_MS = 160;
const MOST = 300;
/** Shorter codes may be the beginning of a longer one. */
const SHORTEST_CODE = 6;

export interface ProductList {
  items: readonly Product[];
  /** What the list was loaded for; null before the first one. */
  term: string | null;
  categoryId: string | null;
  /** The last question that was dealt with. After a failure the list is still the one before. */
  question: string | null;
}

interface Question {
  businessType: BusinessType;
  categoryId: string | null;
  search: string;
  /** Rises when the catalogue or its prices changed. */
  revision: number;
  /** Rises every few seconds, for what changed without a word. */
  tick: number;
  /** Whoever types a whole barcode means that product. */
  onExactCode: (product: Product) => void;
}

const NOTHING: ProductList = { items: [], term: null, categoryId: null, question: null };

const sameText = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other);

/** Keeps the records that did not change, so that a refresh redraws only the tiles that did. */
function refreshed(before: readonly Product[], after: readonly Product[]): readonly Product[] {
  const known = new Map(before.map((product) => [product.id, product]));
  const items = after.map((product) => {
    const old = known.get(product.id);
    return old && sameText(old, product) ? old : product;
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
  const { term, limit = MOST, ...rest } = query;
  return (await api.catalog.products({ ...rest, search: term || undefined, limit })).items;
};

/** The one product that a typed or scanned barcode names. */
export function exactCode(term: string, items: readonly Product[]): Product | null {
  const [only, ...others] = items;
  const exact = term.length >= SHORTEST_CODE && others.length === 0 && only?.barcode === term;
  return exact ? only : null;
}

export function useProducts(props: Question): { list: ProductList; loading: boolean } {
  const { businessType, categoryId, revision, tick, onExactCode } = props;
  const term = props.search.trim();
  const question = [businessType, categoryId, term, revision].join();
  const [list, setList] = useState(NOTHING);
  const answer = ({ items }: ProductList, found: readonly Product[]): ProductList => ({
    items: refreshed(items, found),
    term,
    categoryId,
    question,
  });

  const loadQuestion = useEffectEvent(() => {
    // A scan types a code and takes it away again: nothing to load for that.
    if (list.question === question) return;
    let newest = true;
    const load = async () => {
      try {
        const found = await findProducts({ businessType, categoryId, term });
        if (!newest) return;
        const exact = exactCode(term, found);
        if (exact) onExactCode(exact);
        else setList((before) => answer(before, found));
      } catch {
        // The request client has told why; what is shown stays.
        if (newest) setList((before) => ({ ...before, question }));
      }
    };
    const timer = setTimeout(load, term ? TYPING_MS : 0);
    return () => {
      newest = false;
      clearTimeout(timer);
    };
  });
  useEffect(() => loadQuestion(), [question, onExactCode]);

  const refresh = useEffectEvent(() => {
    findProducts({ businessType, categoryId, term }).then(
      // The list may have gone on to another question.
      (found) =>
        setList((before) => (before.question === question ? answer(before, found) : before)),
      () => {},
    );
  });
  useEffect(() => {
    if (tick > 0) refresh();
  }, [tick]);

  return { list, loading: list.question !== question };
}

export function useCategories(
  businessType: BusinessType,
  revision: number,
  tick: number,
): readonly Category[] {
  const [categories, setCategories] = useState<readonly Category[]>([]);
  // Both numbers only ask again.
  useEffect(() => {
    let newest = true;
    api.catalog.categories(businessType).then(
      (loaded) => {
        if (newest) setCategories((before) => (sameText(before, loaded) ? before : loaded));
      },
      () => {},
    );
    return () => {
      newest = false;
    };
  }, [businessType, revision, tick]);
  return categories;
}
