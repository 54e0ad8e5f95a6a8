// The visit that is open on the doctor's page: its unsaved notes, saving it and ending it.
import type { ClinicVisit, VisitNotes } from '@shared/routes/clinic';
import { isSameJson } from '@shared/values';
import { useState } from 'react';
import { create } from 'zustand';
import { api } from '../../lib/api';
import { type Load, toast, toastFailure, useAction, useApp } from '../../state';
import { changeVisit } from './change-visit';
import { useIsItemBegun } from './given';
import { mergeLines, mergeText } from './merge-notes';

export type Consultation = ReturnType<typeof useConsultation>;

/** Only what was typed here. `vitals` holds only the vitals that were. */
interface Edits extends Partial<VisitNotes> {
  /** What the edited fields held until then. */
  before?: Partial<VisitNotes>;
}

/** What follows the save: admits the patient to the bed or, without one, sends them to reception. */
export interface Ending {
  /** The same for both, so that a patient who is being admitted isn't sent home, too. */
  id: 'end';
  bedId?: string;
}

type EditsByVisit = Record<string, Edits | undefined>;

/**
 * By user, then by visit. Outlives the page, so that notes survive a look at another patient or
 * page, and the auto-lock. Kept in memory only: the till stores no patient's record.
 */
const useUnsavedNotes = create<Record<string, EditsByVisit | undefined>>(() => ({}));

function notesOf(
  visit: ClinicVisit,
  author: string | undefined,
  { before, ...edits }: Edits = {},
): VisitNotes {
  const text = (key: 'complaint' | 'diagnosis' | 'notes') =>
    mergeText(visit[key], before?.[key], edits[key]);
  return {
    complaint: text('complaint'),
    diagnosis: text('diagnosis'),
    notes: text('notes'),
    vitals: { ...visit.vitals, ...edits.vitals },
    given: mergeLines(author, visit.given, before?.given, edits.given),
    prescription: mergeLines(author, visit.prescription, before?.prescription, edits.prescription),
  };
}

/**
 * What was typed while `sent` was being saved. It builds on that, and not on the saved visit, which
 * can hold a colleague's notes, too.
 */
function typedSince({ before: _, ...sent }: Edits, { before, ...all }: Edits = {}) {
  const edits = Object.entries(all).filter(
    ([key, value]) => value !== sent[key as keyof VisitNotes],
  );
  if (edits.length === 0) return undefined;
  return { ...Object.fromEntries(edits), before: { ...before, ...sent } };
}

const withVisit = (visits: ClinicVisit[], visit: ClinicVisit) =>
  visits.map((entry) => (entry.id === visit.id ? visit : entry));

/** Once the bill is made, later corrections no longer reach it. */
export const isBilled = ({ status }: ClinicVisit): boolean =>
  status === 'billing' || status === 'closed';

export function useConsultation(queue: Load<ClinicVisit[]>) {
  const [visit, setVisit] = useState<ClinicVisit | null>(null);
  // Another screen may change the open visit. One that leaves the queue stays as it was last seen.
  const polled = queue.data?.find(({ id }) => id === visit?.id);
  if (polled && polled !== visit) setVisit(polled);
  const { id: userId = '', name: userName } = useApp((app) => app.user) ?? {};
  const edits = useUnsavedNotes((byUser) => byUser[userId]) ?? {};
  const setEdits = (change: (all: EditsByVisit) => EditsByVisit) =>
    useUnsavedNotes.setState((byUser) => ({ [userId]: change(byUser[userId] ?? {}) }));

  const isItemBegun = useIsItemBegun();

  function edit(changes: Edits): void {
    if (!visit) return;
    const replaced = Object.keys(changes).map((key) => [key, visit[key as keyof VisitNotes]]);
    setEdits((all) => {
      const earlier = all[visit.id];
      const vitals = { ...earlier?.vitals, ...changes.vitals };
      const before = { ...earlier?.before, ...Object.fromEntries(replaced) };
      return { ...all, [visit.id]: { ...earlier, ...changes, vitals, before } };
    });
  }

  function show(next: ClinicVisit): void {
    setVisit(next);
    // The queue's copy would replace it, and may be older.
    queue.setData((visits) => withVisit(visits, next));
  }

  /** Returns whether the visit's bill shows everything, and says so if it doesn't. */
  async function saveNotes(open: ClinicVisit): Promise<boolean> {
    const { id } = open;
    // Read now, because this may have waited for another save.
    const sent = useUnsavedNotes.getState()[userId]?.[id];
    if (!sent) return true;
    // A save replaces all notes, so those not edited here must be the latest.
    const { saved, stored, notes } = await changeVisit(open, async (stored) => {
      const notes = notesOf(stored, userName, sent);
      const prescription = notes.prescription.filter(({ name }) => name.trim() !== '');
      // The server refuses any change of what a made bill charges, and with it all other notes.
      const given = isBilled(stored) ? stored.given : notes.given;
      const written = { ...notes, given, prescription };
      const saved = await api.clinic.saveNotes(id, written, stored.revision);
      if (saved?.id !== id) throw new Error('Could not contact Pelluvo.');
      return { saved, stored, notes };
    });
    setVisit((shown) => (shown?.id === id ? saved : shown));
    queue.setData((visits) => withVisit(visits, saved));
    setEdits((all) => ({ ...all, [id]: typedSince(sent, all[id]) }));
    if (!isBilled(saved)) return true;
    // The server names who gave each stored item.
    const late = notes.given.filter(({ by }) => !by).map(({ name }) => name);
    const isPrescriptionOld = !isSameJson(saved.prescription, stored.prescription);
    if (late.length > 0) {
      toast.warn(
        `Visit saved without ${late.join(', ')}: its bill is made.`,
        'Ask reception to add it at the till.',
      );
    }
    if (isPrescriptionOld) {
      toast.warn(
        'Visit saved, but its bill shows the earlier prescription.',
        'Tell reception what has changed.',
      );
    }
    return late.length === 0 && !isPrescriptionOld;
  }

  /** One action for all, so that closing a patient waits for the "Save" that was pressed before. */
  const save = useAction(
    async (open: ClinicVisit, end?: Ending) => {
      const isBillRight = await saveNotes(open);
      if (!end) return void (isBillRight && toast.success('Visit saved.'));
      const { bedId } = end;
      try {
        if (bedId) {
          const { patient, bedLabel } = await api.clinic.admit(open.id, bedId);
          toast.success(`${patient.name} admitted to ${bedLabel}.`);
        } else {
          await api.clinic.toBilling(open.id);
          toast.success(`${open.patient.name} sent to reception for billing.`);
        }
        setVisit((shown) => (shown?.id === open.id ? null : shown));
      } catch (error) {
        toastFailure(error, bedId ? 'Could not admit.' : 'Could not send to reception.');
      }
    },
    { failure: 'Could not save the visit.', onDone: () => void queue.refresh() },
  );

  return {
    open: visit && { visit, notes: notesOf(visit, userName, edits[visit.id]) },
    isUnsaved: (entry: ClinicVisit) =>
      !isSameJson(notesOf(entry, userName, edits[entry.id]), notesOf(entry, userName)) ||
      (!isBilled(entry) && isItemBegun(entry.id)),
    show,
    edit,
    save,
  };
}
