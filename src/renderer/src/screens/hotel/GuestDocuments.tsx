// A stay's ID proofs and photos: pending until the check-in, or stored with a running stay.

import type { GuestDocument, GuestDocumentInput } from '@shared/routes/stay';
import { DOCUMENT_KIND_NAMES, PDF_TYPE } from '@shared/stay';
import { plural } from '@shared/words';
import { useState } from 'react';
import { api } from '../../lib/api';
import { mediaUrl } from '../../lib/platform';
import { confirm, toast, toastFailure, useAction } from '../../state';
import { DocumentPicker } from './DocumentPicker';
import { inBatches, type PendingDocument } from './document-files';

/** Takes a function of the newest list, because additions can overlap. */
type Update<Item> = (change: (current: Item[]) => Item[]) => void;

/**
 * Two wrappers feed the same picker. `PendingDocuments` keeps everything in the parent's list and
 * sends nothing, while `SavedDocuments` calls the API and then reports the new list. Both pass
 * their changes up as functions of the current list and hold no copy of it.
 */
interface PendingDocumentsProps {
  guestNames: string[];
  pending: PendingDocument[];
  onPendingChange: Update<PendingDocument>;
}

export function PendingDocuments({ guestNames, pending, onPendingChange }: PendingDocumentsProps) {
  return (
    <DocumentPicker
      guestNames={guestNames}
      tiles={pending.map(({ key, kind, name, guestName, data }) => ({
        key,
        guestName,
        kind,
        src: data,
        label: name || DOCUMENT_KIND_NAMES[kind],
        isPdf: data.startsWith(`data:${PDF_TYPE}`),
      }))}
      onAdd={(inputs) => {
        // Pending documents have no id yet, so one is made up. Files added together can share a
        // millisecond, and the random part then tells them apart.
        const added = inputs.map((input) => ({ ...input, key: `${Date.now()}-${Math.random()}` }));
        onPendingChange((current) => [...current, ...added]);
      }}
      onRemove={(key) => onPendingChange((current) => current.filter((each) => each.key !== key))}
    />
  );
}

interface SavedDocumentsProps {
  sessionId: string;
  guestNames: string[];
  saved: GuestDocument[];
  /**
   * Receives a function both when documents are added, where the server's list replaces the old
   * one, and when one is removed, where the current list is filtered.
   */
  onSaved: Update<GuestDocument>;
  canRemove: boolean;
}

export function SavedDocuments(props: SavedDocumentsProps) {
  const { sessionId, guestNames, saved, onSaved, canRemove } = props;
  // A count and not a flag, because additions can overlap: with two running, the first to finish
  // lowers it from 2 to 1 and the picker stays busy.
  const [savesRunning, setSavesRunning] = useState(0);

  // Not a `useAction`, which would compare whole pictures to tell a double tap.
  async function add(inputs: GuestDocumentInput[]) {
    setSavesRunning((count) => count + 1);
    try {
      // Batches go out one after the other. If the third of four fails, the first two are already
      // stored and shown, the fourth is not sent, and the error message appears instead of the
      // success message.
      for (const batch of inBatches(inputs)) {
        const documents = await api.stay.addDocuments(sessionId, batch);
        // The reply takes the place of the whole list and is not appended to it, so it has to
        // contain the documents stored earlier too.
        onSaved(() => documents);
      }
      toast.success(`${plural(inputs.length, 'document')} saved.`);
    } catch (error) {
      toastFailure(error, 'Could not save that.');
    }
    // Reached after success and failure alike, since the catch above does not throw again.
    // Skipping it once would leave the picker busy for as long as it is mounted.
    setSavesRunning((count) => count - 1);
  }

  const remove = useAction((id: string) => api.stay.removeDocument(id), {
    failure: 'Could not remove it.',
    // Filters the list as it is when the reply arrives, so documents added in the meantime are
    // kept.
    onDone: (_, id) => onSaved((current) => current.filter((document) => document.id !== id)),
  });

  // Not the browser's own prompt: that would take a scanner's Enter for a yes.
  async function askToRemove(id: string) {
    const isConfirmed = await confirm({
      title: 'Remove this document from the stay?',
      message: 'Its file is deleted from this computer.',
      confirmLabel: 'Remove',
      tone: 'danger',
    });
    // Nothing is sent unless the question was answered with yes.
    if (isConfirmed) await remove.run(id);
  }

  return (
    <DocumentPicker
      guestNames={guestNames}
      tiles={saved.map(({ id, kind, label, guestName, path, mime }) => ({
        key: id,
        storedId: id,
        kind,
        label,
        guestName,
        src: mediaUrl(path) ?? '',
        isPdf: mime === PDF_TYPE,
      }))}
      busy={savesRunning > 0}
      onAdd={add}
      onRemove={canRemove ? askToRemove : undefined}
    />
  );
}
