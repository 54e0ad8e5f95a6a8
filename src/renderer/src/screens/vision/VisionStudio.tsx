// Trains the camera: views of each product are added, tried out and removed here.
import type { Product } from '@shared/routes/catalog';
import type { VisionVector } from '@shared/routes/vision';
import { DEFAULT_THRESHOLD } from '@shared/vision';
import { pct, plural } from '@shared/words';
import { useState } from 'react';
import { api } from '../../lib/api';
import { num } from '../../lib/format';
import { toast, useAction, useApp, useLoad } from '../../state';
import { Button, Page, Stat, StatGrid } from '../../ui';
import { CaptureCard } from './CaptureCard';
import { ProductsCard } from './ProductsCard';
import { ExplanationCard, RecognitionSettings } from './RecognitionSettings';
import { teachFromFiles, teachFromPhotos } from './teach';

const MAX_PRODUCTS = 400;
const SEARCH_DELAY_MS = 220;

async function loadStudio(search: string) {
  const [{ items }, vectors, stats] = await Promise.all([
    api.catalog.products({ search: search || undefined, limit: MAX_PRODUCTS }),
    api.vision.vectors(),
    api.vision.stats(),
  ]);
  const samples = new Map<string, VisionVector[]>();
  for (const vector of vectors) {
    samples.set(vector.productId, [...(samples.get(vector.productId) ?? []), vector]);
  }
  return { items, samples, stats };
}

export type Studio = Awaited<ReturnType<typeof loadStudio>>;

export function VisionStudio() {
  const [search, setSearch] = useState('');
  const [selected, setSelected] = useState<Product | null>(null);
  const [isCameraOn, setIsCameraOn] = useState(false);
  const threshold = useApp((app) => app.settings?.visionThreshold ?? DEFAULT_THRESHOLD);
  const term = search.trim();
  const studio = useLoad(() => loadStudio(term), [term], {
    debounceMs: term ? SEARCH_DELAY_MS : 0,
  });
  const { items = [], samples, stats } = studio.data ?? {};
  const selectedSamples = (selected && samples?.get(selected.id)) ?? [];

  const addFiles = useAction(async (product: Product, files: string[]) => {
    const { added, failed } = await teachFromFiles(product, files);
    await studio.refresh();
    toast[added > 0 ? 'success' : 'warn'](
      `${plural(added, 'sample')} added for ${product.name}.`,
      failed > 0
        ? `${plural(failed, 'picture')} could not be read.`
        : 'More angles and more lighting beat more pixels.',
    );
  });

  const pickFiles = useAction(async () => {
    if (!selected) {
      toast.warn('Choose a product first.', 'Samples are always taught against one product.');
      return;
    }
    const files = await api.sys.pickImage();
    if (files.length > 0) await addFiles.run(selected, files);
  });

  const bulkTeach = useAction(async () => {
    const untaught = items.filter(({ id, imagePath }) => imagePath && !samples?.has(id));
    if (untaught.length === 0) {
      toast.info('Every product with a photo is already taught.');
      return;
    }
    const { done, failed } = await teachFromPhotos(untaught);
    await studio.refresh();
    toast[done > 0 ? 'success' : 'warn'](
      `Taught ${plural(done, 'product')} from catalogue photos.`,
      failed > 0
        ? `${failed} could not be read.`
        : 'Add camera captures for the ones that matter most.',
    );
  });

  const bulkBusy = addFiles.busy || bulkTeach.busy;
  return (
    <Page
      eyebrow="Camera recognition"
      title="Vision studio"
      subtitle="Teach the till what your products look like, so unbarcoded items ring themselves up."
      actions={
        <>
          <Button icon="upload" loading={bulkBusy} onClick={() => pickFiles.run()}>
            Add sample photos
          </Button>
          <Button
            icon="image"
            loading={bulkBusy}
            disabled={!studio.data}
            onClick={() => bulkTeach.run()}
          >
            Teach from catalogue photos
          </Button>
          <Button
            icon="camera"
            variant={isCameraOn ? 'danger' : 'primary'}
            onClick={() => setIsCameraOn(!isCameraOn)}
          >
            {isCameraOn ? 'Stop camera' : 'Start camera'}
          </Button>
        </>
      }
    >
      <StatGrid>
        <Stat
          icon="check"
          label="Products taught"
          tone="brand"
          value={num(stats?.taughtProducts)}
        />
        <Stat icon="layers" label="Reference samples" value={num(stats?.totalVectors)} />
        <Stat
          icon="box"
          label="Not yet taught"
          tone={stats?.untaughtProducts ? 'warn' : 'plain'}
          value={num(stats?.untaughtProducts)}
        />
        <Stat icon="sliders" label="Match threshold" value={pct(threshold)} />
      </StatGrid>
      <div className="grid gap-4 lg:grid-cols-[minmax(0,2fr)_minmax(0,3fr)]">
        <CaptureCard
          isCameraOn={isCameraOn}
          product={selected}
          sampleCount={selectedSamples.length}
          threshold={threshold}
          onTaught={studio.refresh}
        />
        <ProductsCard
          studio={studio}
          search={search}
          onSearch={setSearch}
          selected={selected}
          selectedSamples={selectedSamples}
          onSelect={setSelected}
        />
        <RecognitionSettings threshold={threshold} />
        <ExplanationCard />
      </div>
    </Page>
  );
}
