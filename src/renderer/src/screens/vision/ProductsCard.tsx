// The products to teach, and the samples of the selected one.
import type { Product } from '@shared/routes/catalog';
import type { VisionVector } from '@shared/routes/vision';
import { MIN_SAMPLES_HINT } from '@shared/vision';
import { memo } from 'react';
import { Thumbnail } from '../../features/scan';
import { api } from '../../lib/api';
import { money, relative } from '../../lib/format';
import { confirm, type Load, toast, useAction } from '../../state';
import {
  Badge,
  Button,
  ChoiceCard,
  EmptyState,
  IconButton,
  Loaded,
  SearchField,
  SettingsCard,
  Skeleton,
  scrollSideways,
} from '../../ui';
import type { Studio } from './VisionStudio';

interface ProductsCardProps {
  studio: Load<Studio>;
  search: string;
  onSearch: (text: string) => void;
  selected: Product | null;
  selectedSamples: readonly VisionVector[];
  onSelect: (product: Product) => void;
}

export function ProductsCard(props: ProductsCardProps) {
  const { studio, search, onSearch, selected, selectedSamples, onSelect } = props;
  return (
    <SettingsCard
      title="Products"
      aside={
        <SearchField
          placeholder="Search the catalogue…"
          value={search}
          onChange={onSearch}
          className="w-64"
        />
      }
    >
      <div className="-m-1 grid grow basis-72 auto-rows-max grid-cols-[repeat(auto-fill,minmax(7rem,1fr))] gap-2.5 overflow-y-auto p-1 contain-size">
        <Loaded
          load={studio}
          placeholder={[...Array(8).keys()].map((tile) => (
            <Skeleton key={tile} className="fade-in-late h-36" />
          ))}
          empty={
            <EmptyState
              className="col-span-full"
              title="No products found"
              detail="Add products before teaching the camera."
            />
          }
        >
          {({ items, samples }) =>
            items.map((product) => (
              <ProductTile
                key={product.id}
                product={product}
                sampleCount={samples.get(product.id)?.length ?? 0}
                isSelected={product.id === selected?.id}
                onSelect={onSelect}
              />
            ))
          }
        </Loaded>
      </div>
      {selected && selectedSamples.length > 0 && (
        <Samples product={selected} samples={selectedSamples} onChanged={studio.refresh} />
      )}
    </SettingsCard>
  );
}

interface ProductTileProps {
  product: Product;
  sampleCount: number;
  isSelected: boolean;
  onSelect: (product: Product) => void;
}

const ProductTile = memo(function ProductTile(props: ProductTileProps) {
  const { product, sampleCount, isSelected, onSelect } = props;
  const tone = sampleCount >= MIN_SAMPLES_HINT ? 'brand' : sampleCount > 0 ? 'warn' : 'muted';
  return (
    <ChoiceCard
      active={isSelected}
      onClick={() => onSelect(product)}
      className="relative flex flex-col overflow-hidden ring-brand [contain-intrinsic-size:auto_9rem] [content-visibility:auto] aria-pressed:ring-2"
    >
      <Thumbnail path={product.imagePath} icon="box" className="aspect-4/3 w-full" />
      <span
        title={product.name}
        className="mx-2.5 mt-2 line-clamp-2 text-xs font-semibold wrap-anywhere"
      >
        {product.name}
      </span>
      <span className="mx-2.5 mt-auto mb-2 text-xs text-muted">{money(product.price)}</span>
      <span className="absolute top-1.5 right-1.5 flex rounded-full bg-surface">
        <Badge tone={tone}>{sampleCount > 0 ? `${sampleCount} taught` : 'untaught'}</Badge>
      </span>
    </ChoiceCard>
  );
});

interface SamplesProps {
  product: Product;
  samples: readonly VisionVector[];
  onChanged: () => Promise<void>;
}

function Samples({ product, samples, onChanged }: SamplesProps) {
  const remove = useAction(api.vision.deleteVector, { onDone: onChanged });
  const forget = useAction(async ({ id, name }: Product) => {
    const isConfirmed = await confirm({
      title: `Forget ${name}?`,
      message:
        'Every reference sample for this product is deleted. The product itself is untouched.',
      confirmLabel: 'Forget it',
      tone: 'danger',
    });
    if (!isConfirmed) return;
    await api.vision.forget(id);
    await onChanged();
    toast.success('Samples cleared.');
  });
  return (
    <div className="border-t border-line pt-3">
      <div className="flex items-center justify-between gap-3">
        <h3 className="truncate text-sm font-bold">Samples for {product.name}</h3>
        <Button size="sm" variant="danger" icon="trash" onClick={() => forget.run(product)}>
          Forget all
        </Button>
      </div>
      <ul onWheel={scrollSideways} className="flex gap-3.5 overflow-x-auto pt-3 pr-3">
        {samples.map(({ id, sourceImage, label, createdAt }) => (
          <li key={id} title={label ?? undefined} className="relative shrink-0">
            <Thumbnail path={sourceImage} icon="image" className="size-20 rounded-field" />
            <span className="absolute -top-2 -right-2">
              <IconButton icon="x" size="sm" label="Delete sample" onClick={() => remove.run(id)} />
            </span>
            <p className="mt-1 text-center text-2xs text-muted">{relative(createdAt)}</p>
          </li>
        ))}
      </ul>
    </div>
  );
}
