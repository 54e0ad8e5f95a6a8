// The product editor's two online photo searches. A failure is only a warning, because a product
// can always be saved without a photo.
import type { PhotoQuery, ProductPhoto } from '@shared/routes/media';
import { useState } from 'react';
import { api } from '../../../lib/api';
import { describeFailure, toast } from '../../../state';

const UNAVAILABLE = 'Photo search is unavailable.';

export function usePhotoSearch(query: PhotoQuery) {
  const [isAutomatic, setIsAutomatic] = useState(true);
  const [findingPhoto, setFindingPhoto] = useState(false);
  const [options, setOptions] = useState<ProductPhoto[]>([]);

  async function showPhotoOptions(): Promise<void> {
    setIsAutomatic(false);
    setFindingPhoto(true);
    try {
      const found = await api.catalog.photoOptions(query);
      setOptions(found);
      if (found.length > 0) return;
      toast.warn(
        'No matching product photos found.',
        'Try the exact brand and size or strength. If unavailable, upload the product’s own photo.',
      );
    } catch (error) {
      toast.warn(UNAVAILABLE, describeFailure(error));
    } finally {
      setFindingPhoto(false);
    }
  }

  /** Returns the path of the best photo, or null. Never rejects. */
  async function findPhoto(): Promise<string | null> {
    setFindingPhoto(true);
    try {
      const photo = await api.catalog.autoPhoto(query);
      if (!photo) toast.warn('No suitable product photo found.', 'You can upload your own photo.');
      return photo?.path ?? null;
    } catch {
      toast.warn(UNAVAILABLE, 'You can still save the product and upload a photo later.');
      return null;
    } finally {
      setFindingPhoto(false);
    }
  }

  const closeOptions = () => setOptions([]);
  return {
    isAutomatic,
    setIsAutomatic,
    findingPhoto,
    options,
    showPhotoOptions,
    closeOptions,
    findPhoto,
  };
}

export type PhotoSearch = ReturnType<typeof usePhotoSearch>;
