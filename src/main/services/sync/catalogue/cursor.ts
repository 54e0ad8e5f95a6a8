// How far this till has read the shared catalogue.
import { readStored, writeStored } from '../../core/settings';

const CURSOR_KEY = 'internal:catalogCursor';

/** Null if this business has never synced its catalogue. */
export function getCatalogCursor(): number | null {
  const cursor = readStored(CURSOR_KEY);
  return typeof cursor === 'number' && cursor >= 0 ? cursor : null;
}

export const setCatalogCursor = (cursor: number): void => writeStored(CURSOR_KEY, cursor);
