// Gives many products their pictures, a few at a time: pictures are heavy to send and to shrink.
import type { ImageApplyResult, ImagePair } from '@shared/routes/media';
import { call } from '../client';

const AT_ONCE = 10;

export async function applyImages(pairs: readonly ImagePair[]): Promise<ImageApplyResult> {
  const total: ImageApplyResult = { applied: 0, skipped: 0, errors: [] };
  for (let start = 0; start < pairs.length; start += AT_ONCE) {
    const batch = pairs.slice(start, start + AT_ONCE);
    const { applied, skipped, errors } = await call('catalog:applyImages', { pairs: batch });
    total.applied += applied;
    total.skipped += skipped;
    total.errors.push(...errors);
  }
  return total;
}
