// What is in a room: cleaned on the way in, read leniently on the way out.
import type { RoomFeatures } from '@shared/routes/tables';
import { isRecord, parseJson, trimmed } from '@shared/values';

const MOST_COUNTED = 50;
const MOST_EXTRAS = 30;

/** The known features of any input; a key that holds nothing usable is left out. */
export function cleanFeatures(input: unknown): RoomFeatures {
  if (!isRecord(input)) return {};
  const features: RoomFeatures = {};
  if (input.ac === 'ac' || input.ac === 'non_ac') features.ac = input.ac;
  for (const key of ['beds', 'chairs', 'fans'] as const) {
    // An emptied count reads as 0; one that was never given reads as no number and is dropped.
    const count = Math.trunc(Number(input[key]));
    if (Number.isFinite(count) && count >= 0) features[key] = Math.min(count, MOST_COUNTED);
  }
  if (typeof input.bedType === 'string' && input.bedType.trim()) {
    features.bedType = input.bedType.trim().slice(0, 30);
  }
  if (Array.isArray(input.extras)) {
    const names = input.extras.map((extra) => trimmed(extra).slice(0, 40));
    features.extras = [...new Set(names.filter(Boolean))].slice(0, MOST_EXTRAS);
  }
  return features;
}

/** The features as a row keeps them; text that holds no record reads as none. */
export function parseFeatures(text: string | null): RoomFeatures {
  return cleanFeatures(parseJson(text));
}
