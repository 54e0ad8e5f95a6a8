// The billing panel's own search: whole barcodes land by themselves, the rest is offered.

import type { Product } from '@shared/routes/catalog';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useCart } from '../../../features/cart/cart';
import { ProductArt } from '../../../features/product-art';
import { useSearchFocus } from '../../../features/scan/use-search-focus';
import { quiet } from '../../../lib/api';
import { money } from '../../../lib/format';
import { toast, useApp } from '../../../state';
import { focusFirst, moveByArrows } from '../grid/arrow-keys';
import { SearchBox } from '../grid/SearchBox';
import { exactCode } from '../grid/use-products';

const TYPING_MS = 250;
const MOST = 20;

export function BillingSearch({ busy }: { busy: boolean }) {
  const businessType = useApp((app) => app.settings?.businessType);
  const [text, setText] = useState('');
  const [lookingUp, setLookingUp] = useState(false);
  const [suggestions, setSuggestions] = useState<readonly Product[]>([]);
  const box = useRef<HTMLInputElement>(null);
  const offered = useRef<HTMLUListElement>(null);
  useSearchFocus(box, busy);

  function type(next: string) {
    setText(next);
    setSuggestions([]);
  }

  function add(product: Product) {
    useCart.getState().addProduct(product);
    type('');
  }

  const onExactCode = useEffectEvent(add);
  useEffect(() => {
    const term = text.trim();
    if (!term || lookingUp) return;
    let newest = true;
    const search = async () => {
      try {
        const { items } = await quiet('catalog:products', {
          search: term,
          businessType,
          limit: MOST,
        });
        if (!newest) return;
        const exact = exactCode(term, items);
        if (exact) onExactCode(exact);
        else setSuggestions(items);
      } catch (error) {
        if (newest) toast.error('Could not search products.', (error as Error).message);
      }
    };
    const timer = setTimeout(search, TYPING_MS);
    return () => {
      newest = false;
      clearTimeout(timer);
    };
  }, [text, lookingUp, businessType]);

  async function lookUp() {
    const term = text.trim();
    if (!term || lookingUp) return;
    setLookingUp(true);
    try {
      const hit = await quiet('catalog:byBarcode', { code: term });
      const found = hit
        ? [hit]
        : (await quiet('catalog:products', { search: term, limit: MOST })).items;
      const [only, ...others] = found;
      if (only && others.length === 0) add(only);
      else setSuggestions(found);
      if (!only) toast.warn('Product not found.');
      if (!only || others.length > 0) box.current?.select();
    } catch (error) {
      toast.error('Could not look up product.', (error as Error).message);
    }
    setLookingUp(false);
  }

  return (
    <div className="relative flex min-w-0 flex-1">
      <SearchBox
        ref={box}
        value={text}
        onChange={type}
        onEnter={lookUp}
        onDown={() => focusFirst(offered.current)}
        waiting={lookingUp}
        placeholder="Search name, category, barcode, SKU or shelf"
      />
      {suggestions.length > 0 && (
        <ul
          ref={offered}
          aria-label="Suggestions"
          onKeyDown={moveByArrows}
          className="drop-down absolute inset-x-0 top-full z-10 mt-2 grid max-h-96 grid-cols-[repeat(auto-fill,minmax(240px,1fr))] gap-1 overflow-y-auto rounded-card border border-line bg-surface p-2 shadow-pop"
        >
          {suggestions.map((product) => (
            <li key={product.id}>
              <button
                type="button"
                onClick={() => add(product)}
                className="control press flex w-full items-center gap-3 rounded-field p-2 text-left hover:bg-raised"
              >
                <ProductArt
                  compact
                  name={product.name}
                  imagePath={product.imagePath}
                  rounded="rounded-field"
                  className="size-10 shrink-0"
                />
                <span className="min-w-0 flex-1 truncate font-semibold text-ink">
                  {product.name}
                </span>
                <span className="font-bold text-ink">{money(product.price)}</span>
              </button>
            </li>
          ))}
        </ul>
      )}
    </div>
  );
}
