// Finding the returned product by name or by scanning it, and showing the one that was chosen.
import type { Product } from '@shared/routes/catalog';
import { useRef, useState } from 'react';
import { ProductArt } from '../../features/product-art';
import { api } from '../../lib/api';
import { joinFacts, money } from '../../lib/format';
import { useAction, useLoad } from '../../state';
import { Button, cx, Input, TitleCell, useScan } from '../../ui';

/**
 * Caps the typed list and the Enter or scan lookup alike, since both go through `findProducts`. An
 * exact code match is therefore looked for only among the products that came back under this
 * limit.
 */
const MAX_RESULTS = 8;

export const dealerLabel = (dealer: string | null): string =>
  dealer ? `Dealer: ${dealer}` : 'No dealer';

/**
 * A blank search resolves to an empty list without a request, so a cleared field or Enter in an
 * empty one matches nothing.
 */
async function findProducts(search: string): Promise<Product[]> {
  return search ? (await api.catalog.products({ search, limit: MAX_RESULTS })).items : [];
}

interface ProductLineProps {
  product: Product;
  detail: string;
  large?: boolean;
}

function ProductLine({ product, detail, large }: ProductLineProps) {
  const { name, imagePath } = product;
  return (
    <div className="min-w-0 flex-1">
      <TitleCell
        lead={
          <ProductArt
            name={name}
            imagePath={imagePath}
            compact
            rounded="rounded-field"
            className={cx('shrink-0', large ? 'size-12' : 'size-9')}
          />
        }
        title={name}
        detail={detail}
      />
    </div>
  );
}

/**
 * There are two ways to a product. Typing fills a list after a short pause, and a tap on a result
 * chooses it. Enter and the scanner skip that pause through `lookUp`, which chooses by itself when
 * the answer is clear and otherwise leaves the list for the user to pick from.
 */
export function ProductSearch({ onChoose }: { onChoose: (product: Product) => void }) {
  const [text, setText] = useState('');
  const term = text.trim();
  // The 200 ms pause saves a request per keystroke. An emptied field needs no request, so it takes
  // effect at once.
  const found = useLoad(() => findProducts(term), [term], { debounceMs: term ? 200 : 0 });
  // Checks `term` and the error as well as the data, so results still held from an earlier search
  // don't stay under a blank field or after a failure.
  const results = term && found.error === null ? (found.data ?? []) : [];

  const field = useRef<HTMLInputElement>(null);
  // Enter or a scan chooses the product when there is no doubt which one is meant.
  const lookUp = useAction(findProducts, {
    opens: true,
    // `code` is what the lookup was started with, which may differ from the text in the field by
    // now. A single result is taken even if only its name matched. Among several, only an
    // identical barcode or SKU decides: if "12" finds three products and one has the SKU "12",
    // that one is chosen. With no such match nothing happens.
    onDone(products, code) {
      const exact = products.find(({ barcode, sku }) => barcode === code || sku === code);
      const product = products.length === 1 ? products[0] : exact;
      // The field is gone once a result has been tapped.
      if (product && field.current) onChoose(product);
    },
  });
  // The code goes to `run` directly because `term` keeps its old value until the next render.
  // Setting the text as well brings up the list, which the user needs when the scan leaves several
  // candidates.
  useScan((code) => {
    setText(code);
    void lookUp.run(code);
  }, field);

  return (
    <div className="flex flex-col gap-2">
      <Input
        ref={field}
        label="Product returned"
        icon="search"
        placeholder="Search by name, SKU or barcode…"
        autoComplete="off"
        autoFocus
        data-scan="refuse"
        hint={term && found.isCurrent && results.length === 0 && `No product matches “${term}”.`}
        value={text}
        onChange={({ target }) => setText(target.value)}
        onKeyDown={({ key }) => key === 'Enter' && lookUp.run(term)}
      />
      {results.length > 0 && (
        <ul aria-label="Matching products" className="grid gap-2 md:grid-cols-2">
          {results.map((product) => (
            <li key={product.id} className="min-w-0">
              <button
                type="button"
                onClick={() => onChoose(product)}
                className="control flex w-full items-center gap-3 rounded-field border border-line bg-surface py-1.5 pr-3.5 pl-1.5 text-left hover:border-brand"
              >
                <ProductLine product={product} detail={joinFacts(product.sku, product.dealer)} />
                <span className="font-semibold">{money(product.price)}</span>
              </button>
            </li>
          ))}
        </ul>
      )}
    </div>
  );
}

export function ChosenProduct({ product, onChange }: { product: Product; onChange: () => void }) {
  const { price, cost, dealer } = product;
  return (
    <div className="flex items-center gap-3 rounded-field border border-brand/40 bg-surface p-3">
      <ProductLine
        large
        product={product}
        detail={`${money(price)} each · cost ${money(cost)} · ${dealerLabel(dealer)}`}
      />
      <Button size="sm" onClick={onChange}>
        Change
      </Button>
    </div>
  );
}
