// Requests for hotel stays and guests' documents.
import type { PickedDocument } from '@shared/routes/stay';
import { fileRefusal, MAX_DOCUMENTS, PDF_TYPE } from '@shared/stay';
import { call } from '../client';
import { pickFiles, readAsDataUrl } from '../platform';
import { method } from './methods';

/**
 * Besides plain requests, this group does two things in the window itself: it reads chosen files
 * into data URLs, and it opens a stored document in a new tab.
 */
const PICKABLE_TYPES = ['image/jpeg', 'image/png', 'image/webp', PDF_TYPE];

/** Lets the user choose photos and PDFs. Throws at the first unsuitable file. */
async function pickDocuments(): Promise<PickedDocument[]> {
  const files = await pickFiles({ accept: PICKABLE_TYPES.join(','), multiple: true });
  const picked: PickedDocument[] = [];
  // Files beyond `MAX_DOCUMENTS` are dropped without an error, before they are checked or read.
  for (const file of files.slice(0, MAX_DOCUMENTS)) {
    // A file dialog's `accept` is only a hint to the user, so the type is checked again here.
    const refusal = fileRefusal(file, PICKABLE_TYPES.includes(file.type));
    if (refusal) throw new Error(refusal);
    // Read one at a time, which keeps the chosen order; a later refusal discards all of them.
    picked.push({ name: file.name, data: await readAsDataUrl(file) });
  }
  return picked;
}

async function openDocument(id: string): Promise<void> {
  const response = await call('stay:openDocument', { id });
  if (response?.url) window.open(response.url, '_blank', 'noopener');
}

export const stay = {
  checkIn: method('stay:checkIn'),
  update: method('stay:update', 'sessionId', 'patch'),
  detail: method('stay:detail', 'sessionId'),
  sync: method('stay:sync', 'sessionId', 'reopen'),
  addDocuments: method('stay:addDocuments', 'sessionId', 'documents'),
  removeDocument: method('stay:removeDocument', 'id'),
  openDocument,
  pickDocuments,
};
