// Guest documents on their way in: reading dropped files, and splitting a list into requests.
import type { GuestDocumentInput, PickedDocument } from '@shared/routes/stay';
import { fileRefusal, MAX_DOCUMENTS, PDF_TYPE } from '@shared/stay';
import { readAsDataUrl } from '../../lib/platform';
import { toast } from '../../state';

/** A document that is waiting for the check-in. */
export interface PendingDocument extends GuestDocumentInput {
  key: string;
}

/** Keeps a request far below the largest message that the browser passes on. */
const MAX_BATCH_CHARS = 40_000_000;

export function inBatches(documents: readonly GuestDocumentInput[]): GuestDocumentInput[][] {
  const batches: GuestDocumentInput[][] = [];
  for (const document of documents) {
    const last = batches.at(-1) ?? [];
    const chars = last.reduce((sum, { data }) => sum + data.length, document.data.length);
    const fits = last.length > 0 && last.length < MAX_DOCUMENTS && chars <= MAX_BATCH_CHARS;
    if (fits) last.push(document);
    else batches.push([document]);
  }
  return batches;
}

/** Warns about each unsuitable file and returns the others. Unreadable ones are left out. */
export async function readDropped(files: readonly File[]): Promise<PickedDocument[]> {
  const suitable = files.slice(0, MAX_DOCUMENTS).filter((file) => {
    const refusal = fileRefusal(file, file.type.startsWith('image/') || file.type === PDF_TYPE);
    if (refusal) toast.warn(refusal);
    return !refusal;
  });
  const reads = await Promise.allSettled(
    suitable.map(async (file) => ({ name: file.name, data: await readAsDataUrl(file) })),
  );
  return reads.flatMap((read) => (read.status === 'fulfilled' ? [read.value] : []));
}
