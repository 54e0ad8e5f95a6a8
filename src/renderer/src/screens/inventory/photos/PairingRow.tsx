// One picked photo and the product it will be attached to.
import type { Product } from '@shared/routes/catalog';
import type { ImageMatch } from '@shared/routes/media';
import { pct } from '@shared/words';
import { memo, useEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { ProductArt } from '../../../features/product-art';
import { api } from '../../../lib/api';
import { useLoad } from '../../../state';
import { Badge, cx, Icon, Select } from '../../../ui';

export const CONFIDENT_SCORE = 0.5;
const STRONG_SCORE = 0.8;

export interface Pairing extends ImageMatch {
  /** Null skips the file. */
  chosenId: string | null;
  include: boolean;
  /** Whether the chosen product already has a photo. */
  hasPhoto: boolean;
}

interface PairingRowProps {
  row: Pairing;
  products: ReadonlyMap<string, Product>;
  onChange: (row: Pairing) => void;
}

function scoreClass({ productId, score }: ImageMatch): string {
  if (!productId) return 'text-danger';
  if (score >= STRONG_SCORE) return 'text-brand-ink';
  return score < CONFIDENT_SCORE ? 'text-warn' : 'text-muted';
}

export const PairingRow = memo(function PairingRow(props: PairingRowProps) {
  const { row, products, onChange } = props;
  const { chosenId, include, fileName, score } = row;
  const chosen = products.get(chosenId ?? '');
  return (
    <li
      className={cx(
        'flex items-center gap-3 rounded-card border p-2 pr-3 [contain-intrinsic-size:auto_3rem] [content-visibility:auto]',
        include ? 'border-brand/35 bg-brand-soft/50' : 'border-line',
      )}
    >
      <label className="grid size-10 shrink-0 place-items-center">
        <input
          type="checkbox"
          aria-label={include ? 'Exclude this file' : 'Include this file'}
          className="size-5 accent-brand"
          disabled={!chosenId}
          checked={include}
          onChange={() => onChange({ ...row, include: !include })}
        />
      </label>
      <Thumbnail file={row.file} />
      <div className="min-w-0 flex-1">
        <p title={fileName} className="truncate font-semibold">
          {fileName}
        </p>
        <p className={cx('truncate text-xs', scoreClass(row))}>
          {row.reason}
          {score > 0 && ` · ${pct(score)}`}
        </p>
      </div>
      <Icon name="arrowRight" size={16} className="text-muted" />
      <ProductChoice {...props} />
      {chosenId ? (
        <ProductArt
          compact
          name={chosen?.name ?? row.productName ?? ''}
          imagePath={chosen?.imagePath}
          rounded="rounded-field"
          className="size-12 shrink-0"
        />
      ) : (
        <span className="grid size-12 shrink-0 place-items-center rounded-field border border-dashed border-line text-muted">
          <Icon name="x" size={16} />
        </span>
      )}
      <span className="w-20 shrink-0">{row.hasPhoto && <Badge tone="warn">has photo</Badge>}</span>
    </li>
  );
});

/** Lists every product only while it has the focus: 5,000 options in each row would freeze the page. */
function ProductChoice({ row, products, onChange }: PairingRowProps) {
  const [isFocused, setIsFocused] = useState(false);
  const optionFor = (id: string) => {
    const product = products.get(id);
    // A match by code can be a product beyond those that were loaded.
    const label = product ? `${product.name}  ·  ${product.sku}` : (row.productName ?? '');
    return { value: id, label };
  };
  const ids = new Set([...(isFocused ? products.keys() : []), row.productId, row.chosenId]);
  return (
    <Select
      aria-label={`Product for ${row.fileName}`}
      className="flex-1"
      options={[
        { value: '', label: '— skip this file —' },
        ...[...ids].filter((id) => id !== null).map(optionFor),
      ]}
      value={row.chosenId ?? ''}
      // Rendered at once, because the browser opens the list right after this event.
      onPointerDown={() => flushSync(() => setIsFocused(true))}
      onFocus={() => setIsFocused(true)}
      onBlur={() => setIsFocused(false)}
      onChange={({ target: { value: id } }) => {
        const hasPhoto =
          id === row.productId ? row.alreadyHasImage : Boolean(products.get(id)?.imagePath);
        onChange({ ...row, chosenId: id || null, include: id !== '', hasPhoto });
      }}
    />
  );
}

/** Loads once it is scrolled into view. A file that can't be read leaves the frame empty. */
function Thumbnail({ file }: { file: string }) {
  const frame = useRef<HTMLSpanElement>(null);
  const [wasSeen, setWasSeen] = useState(false);
  const { data: url } = useLoad(() => api.catalog.imageThumbnail(file), [file], {
    enabled: wasSeen,
  });
  useEffect(() => {
    if (wasSeen || !frame.current) return;
    const observer = new IntersectionObserver((entries) =>
      setWasSeen(entries.some(({ isIntersecting }) => isIntersecting)),
    );
    observer.observe(frame.current);
    return () => observer.disconnect();
  }, [wasSeen]);
  return (
    <span ref={frame} className="size-12 shrink-0 overflow-hidden rounded-field bg-raised">
      {url && <img src={url} alt="" className="fade-in size-full object-cover" />}
    </span>
  );
}
