// Attaches pictures to many products in small batches, since they are slow to send and resize.
import type { ImageApplyResult, ImagePair } from '@shared/routes/media';
import { call } from '../client';

const BATCH_SIZE = 10;

export async function applyImages(pairs: readonly ImagePair[]): Promise<ImageApplyResult> {
  const total: ImageApplyResult = { applied: 0, skipped: 0, errors: [] };
  for (let start = 0; start < pairs.length; start += BATCH_SIZE) {
    const batch = pairs.slice(start, start + BATCH_SIZE);
    const { applied, skipped, errors } = await call('catalog:applyImages', { pairs: batch });
    total.applied += applied;
    total.skipped += skipped;
    total.errors.push(...errors);
  }
  return total;
}
