// The products that the grid shows, always those of the latest question.
import { useEffect, useRef, useState } from 'react';
import type { BusinessType } from '../../../../shared/business';
import type { Category, Product } from '../../../../shared/routes/catalog';
import { api } from '../../lib/api';

const TYPING_MS = 160;
const MOST = 300;
/** Shorter codes may be the beginning of a longer one. */
const SHORTEST_CODE = 6;

export interface ProductList {
  items: readonly Product[];
  /** What the list was loaded for; null before the first one. */
  term: string | null;
  categoryId: string | null;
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

const NOTHING: ProductList = { items: [], term: null, categoryId: null };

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
  const { businessType, categoryId, search, revision, tick, onExactCode } = props;
  const [list, setList] = useState(NOTHING);
  const [loading, setLoading] = useState(true);
  /** The question that the list is to answer; a slower answer to an older one is dropped. */
  const asked = useRef(0);
  const question = [businessType, categoryId, search.trim(), revision].join();
  /** The question that the list answers. */
  const answered = useRef('');

  const show = (items: readonly Product[], term: string) => {
    answered.current = question;
    setLoading(false);
    setList((before) => {
      const next = refreshed(before.items, items);
      const same = next === before.items && before.term === term;
      return same && before.categoryId === categoryId ? before : { items: next, term, categoryId };
    });
  };

  useEffect(() => {
    // A scan types a code and takes it away again: nothing to load for that.
    if (answered.current === question) {
      setLoading(false);
      return;
    }
    const request = ++asked.current;
    setLoading(true);
    const load = async () => {
      const term = search.trim();
      try {
        const items = await findProducts({ businessType, categoryId, term });
        if (request !== asked.current) return;
        const exact = exactCode(term, items);
        if (exact) onExactCode(exact);
        else show(items, term);
      } catch {
        // The request client has told why; what is shown stays.
        if (request === asked.current) setLoading(false);
      }
    };
    const timer = setTimeout(load, search ? TYPING_MS : 0);
    return () => {
      clearTimeout(timer);
      asked.current++;
    };
  }, [question, search, onExactCode]);

  // Only the tick asks; the rest is read as it stands.
  useEffect(() => {
    if (tick === 0) return;
    let newest = true;
    const request = asked.current;
    const term = search.trim();
    findProducts({ businessType, categoryId, term }).then(
      (items) => {
        if (newest && request === asked.current) show(items, term);
      },
      () => {},
    );
    return () => {
      newest = false;
    };
  }, [tick]);

  return { list, loading };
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
