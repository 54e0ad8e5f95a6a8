// The product's picture: from a file or from the online search, with its credit.
import type { RefObject } from 'react';
import { api } from '../../../lib/api';
import { mediaUrl } from '../../../lib/platform';
import { useAction, useLoad } from '../../../state';
import { Button, Panel, PhotoPicker, Switch } from '../../../ui';
import type { ProductForm } from './product-form';
import type { PhotoSearch } from './use-photo-search';

interface PhotoAreaProps {
  form: ProductForm;
  productId: string | undefined;
  photos: PhotoSearch;
  pending: RefObject<Promise<string> | null>;
}

export function PhotoArea({ form, productId, photos, pending }: PhotoAreaProps) {
  const { imagePath, name } = form.values;
  const setPicture = (path: string | null) => {
    form.set({ imagePath: path });
    photos.closeOptions();
  };
  return (
    <div className="flex flex-col gap-3">
      <PhotoPicker
        shape="square"
        size={96}
        prefix={productId ?? 'product'}
        hint="Click to browse, or drag a photo here. It shows on the register tile and on every receipt line. Pictures over 200 KB are compressed automatically."
        value={imagePath}
        pending={pending}
        onChange={setPicture}
      />
      <div className="flex items-center gap-4 narrow:flex-wrap">
        <Switch
          label="Find a product photo automatically"
          hint="When saving without a photo, search online. Prefer photos on white backgrounds; you can replace the result."
          checked={photos.isAutomatic}
          onChange={photos.setIsAutomatic}
        />
        <Button
          size="sm"
          icon="search"
          disabled={!name.trim()}
          loading={photos.findingPhoto}
          onClick={photos.showPhotoOptions}
        >
          Find photo now
        </Button>
      </div>
      {photos.options.length > 0 && (
        <Panel
          title="Choose your product photo"
          note="Check the brand, packaging, size and medicine strength before selecting. Online photos do not verify product identity."
        >
          <div className="grid grid-cols-4 gap-2 narrow:grid-cols-2">
            {photos.options.map(({ path, credit }) => (
              <button
                key={path}
                type="button"
                onClick={() => setPicture(path)}
                className="control press flex flex-col overflow-hidden rounded-field border border-line bg-surface pb-2 text-left text-xs hover:border-brand"
              >
                <img
                  src={mediaUrl(path) ?? undefined}
                  alt={credit.title}
                  className="aspect-square w-full bg-paper object-contain"
                />
                <span className="mt-1.5 line-clamp-2 px-2 font-semibold wrap-anywhere">
                  {credit.title}
                </span>
                <span className="px-2 text-muted">{credit.licence}</span>
              </button>
            ))}
          </div>
          <Button size="sm" className="self-end" onClick={photos.closeOptions}>
            Close results
          </Button>
        </Panel>
      )}
      {imagePath && <Credit path={imagePath} />}
    </div>
  );
}

function Credit({ path }: { path: string }) {
  const { data: credit } = useLoad(() => api.catalog.photoCredit(path), [path], {
    discardStale: true,
  });
  const openSource = useAction((url: string) => api.sys.openExternal(url));
  if (!credit) return null;
  return (
    <p className="text-xs text-muted">
      Photo: {credit.artist || 'Wikimedia Commons'} · {credit.licence} ·{' '}
      <button
        type="button"
        onClick={() => openSource.run(credit.source)}
        className="control reach rounded-sm font-semibold text-brand-ink underline"
      >
        Source
      </button>
    </p>
  );
}
