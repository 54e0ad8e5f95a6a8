// Validates and parses a room's features (beds, air conditioning, extras).
import type { RoomFeatures } from '@shared/routes/tables';
import { isRecord, parseJson, trimmed } from '@shared/values';

const MAX_COUNT = 50;
const MAX_EXTRAS = 30;

/** Keeps the known features and drops those with invalid values. */
export function cleanFeatures(input: unknown): RoomFeatures {
  if (!isRecord(input)) return {};
  const features: RoomFeatures = {};
  if (input.ac === 'ac' || input.ac === 'non_ac') features.ac = input.ac;
  for (const key of ['beds', 'chairs', 'fans'] as const) {
    // null and '' become 0; undefined becomes NaN and is dropped.
    const count = Math.trunc(Number(input[key]));
    if (Number.isFinite(count) && count >= 0) features[key] = Math.min(count, MAX_COUNT);
  }
  if (typeof input.bedType === 'string' && input.bedType.trim()) {
    features.bedType = input.bedType.trim().slice(0, 30);
  }
  if (Array.isArray(input.extras)) {
    const names = input.extras.map((extra) => trimmed(extra).slice(0, 40));
    features.extras = [...new Set(names.filter(Boolean))].slice(0, MAX_EXTRAS);
  }
  return features;
}

/** Parses the stored JSON; unreadable text yields no features. */
export function parseFeatures(text: string | null): RoomFeatures {
  return text === '{}' ? {} : cleanFeatures(parseJson(text));
}
