// Rules of a hotel stay that both processes need: counting nights, and the limits on documents.
import { dayString, daysUntil } from './days';
import type { GuestDocumentKind } from './routes/stay';

export const HOUR_MS = 3_600_000;
export const MAX_STAY_GUESTS = 40;

/** Counts the local midnights between two times. A stay within one day is one night. */
export const nightsBetween = (from: number, until: number): number =>
  Math.max(1, daysUntil(dayString(until), from));

export const DOCUMENT_KIND_NAMES: Record<GuestDocumentKind, string> = {
  id_proof: 'ID proof',
  photo: 'Guest photo',
};

export const MAX_DOCUMENT_BYTES = 10 * 1024 * 1024;

/** How many documents one request, one drop or one choice of files may hold. */
export const MAX_DOCUMENTS = 20;

export const PDF_TYPE = 'application/pdf';

/** Returns why the file can't be a guest document, or null if it can. */
export function fileRefusal(
  file: { name: string; size: number },
  isKnownType: boolean,
): string | null {
  if (!isKnownType) return `${file.name} is not a photo or a PDF.`;
  return file.size > MAX_DOCUMENT_BYTES ? `${file.name} is larger than 10 MB.` : null;
}
