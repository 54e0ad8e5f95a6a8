// The billing panel's search. An exact barcode is added directly; other matches are suggested.

import type { Product } from '@shared/routes/catalog';
import { messageOf } from '@shared/values';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { rememberTicket } from '../../../features/cart/turns';
import { ProductArt } from '../../../features/product-art';
import { useSearchFocus } from '../../../features/scan/use-search-focus';
import { quiet } from '../../../lib/api';
import { money } from '../../../lib/format';
import { toast, useApp } from '../../../state';
import { focusFirst, moveByArrows } from '../grid/arrow-keys';
import { SearchBox } from '../grid/SearchBox';
import { findExactBarcode } from '../grid/use-products';

const SEARCH_DELAY_MS = 250;
const MAX_SUGGESTIONS = 20;

interface BillingSearchProps {
  busy: boolean;
  onPick: (product: Product) => void;
}

export function BillingSearch({ busy, onPick }: BillingSearchProps) {
  const businessType = useApp((app) => app.settings?.businessType);
  const [text, setText] = useState('');
  const [suggestions, setSuggestions] = useState<readonly Product[]>([]);
  const box = useRef<HTMLInputElement>(null);
  const suggestionList = useRef<HTMLUListElement>(null);
  useSearchFocus(box, lookUp, busy);

  function type(next: string) {
    setText(next);
    setSuggestions([]);
  }

  function add(product: Product) {
    onPick(product);
    type('');
  }

  const onExactCode = useEffectEvent(add);
  useEffect(() => {
    const term = text.trim();
    if (!term) return;
    let isCurrent = true;
    const search = async () => {
      try {
        const { items } = await quiet('catalog:products', {
          search: term,
          businessType,
          limit: MAX_SUGGESTIONS,
        });
        if (!isCurrent) return;
        const exact = findExactBarcode(term, items);
        if (exact) onExactCode(exact);
        else setSuggestions(items);
      } catch (error) {
        if (isCurrent) toast.error('Could not search products.', messageOf(error));
      }
    };
    const timer = setTimeout(search, SEARCH_DELAY_MS);
    return () => {
      isCurrent = false;
      clearTimeout(timer);
    };
  }, [text, businessType]);

  async function lookUp(term: string) {
    if (!term) return;
    // Emptied first, so that the next scan can arrive while this lookup is still running.
    type('');
    const onItsTicket = rememberTicket();
    try {
      const hit = await quiet('catalog:byBarcode', { code: term });
      if (hit) return onItsTicket(() => onPick(hit));
      const search = { search: term, limit: MAX_SUGGESTIONS };
      const { items: found } = await quiet('catalog:products', search);
      const [only, ...others] = found;
      if (only && others.length === 0) return onPick(only);
      if (!only) toast.warn('Product not found.');
      restoreSearch(term, found);
    } catch (error) {
      toast.error('Could not look up product.', messageOf(error));
      restoreSearch(term, []);
    }
  }

  /** Puts the text back, selected so that the next input replaces it, unless that has begun. */
  function restoreSearch(term: string, found: readonly Product[]) {
    if (box.current?.value !== '') return;
    flushSync(() => setText(term));
    box.current.select();
    setSuggestions(found);
  }

  return (
    <div className="relative flex min-w-0 flex-1">
      <SearchBox
        ref={box}
        value={text}
        onChange={type}
        onEnter={() => lookUp(text.trim())}
        onDown={() => focusFirst(suggestionList.current)}
        placeholder="Search name, barcode, SKU or shelf"
      />
      {suggestions.length > 0 && (
        <ul
          ref={suggestionList}
          aria-label="Suggestions"
          onKeyDown={moveByArrows}
          className="drop-down absolute inset-x-0 top-full z-10 mt-2 grid max-h-[min(24rem,calc(100vh-9rem))] grid-cols-[repeat(auto-fill,minmax(240px,1fr))] gap-x-8 gap-y-1 overflow-y-auto rounded-card border border-line bg-surface p-2 shadow-pop"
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
