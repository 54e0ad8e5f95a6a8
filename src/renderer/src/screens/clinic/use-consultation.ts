// The visit that is open on the doctor's page: its unsaved notes, saving it and ending it.
import type { ClinicVisit, VisitNotes } from '@shared/routes/clinic';
import { useState } from 'react';
import { create } from 'zustand';
import { api } from '../../lib/api';
import { type Load, toast, toastFailure, useAction, useApp } from '../../state';

export type Consultation = ReturnType<typeof useConsultation>;

type Edits = Partial<VisitNotes>;

type EditsByVisit = Record<string, Edits | undefined>;

/**
 * By user, then by visit. Outlives the page, so that notes survive a look at another patient or
 * page, and the auto-lock. Kept in memory only: the till stores no patient's record.
 */
const useUnsavedNotes = create<Record<string, EditsByVisit | undefined>>(() => ({}));

function notesOf(visit: ClinicVisit, edits: Edits = {}): VisitNotes {
  const { complaint, diagnosis, notes, vitals, given, givenRevision, prescription } = visit;
  return { complaint, diagnosis, notes, vitals, given, givenRevision, prescription, ...edits };
}

export function useConsultation(queue: Load<ClinicVisit[]>) {
  const [visit, setVisit] = useState<ClinicVisit | null>(null);
  const userId = useApp((app) => app.user?.id ?? '');
  const edits = useUnsavedNotes((byUser) => byUser[userId]) ?? {};
  const setEdits = (change: (all: EditsByVisit) => EditsByVisit) =>
    useUnsavedNotes.setState((byUser) => ({ [userId]: change(byUser[userId] ?? {}) }));

  function edit(changes: Edits): void {
    if (!visit) return;
    // An edited list of given items belongs to the revision that it was read at.
    const pinned = changes.given && {
      givenRevision: notesOf(visit, edits[visit.id]).givenRevision,
    };
    setEdits((all) => ({ ...all, [visit.id]: { ...all[visit.id], ...pinned, ...changes } }));
  }

  async function saveNotes(open: ClinicVisit): Promise<void> {
    const { id } = open;
    const sent = edits[id];
    const notes = notesOf(open, sent);
    const prescription = notes.prescription.filter(({ name }) => name.trim() !== '');
    const saved = await api.clinic.saveNotes(id, { ...notes, prescription });
    if (saved?.id !== id) throw new Error('Could not contact Pelluvo.');
    setVisit((shown) => (shown?.id === id ? saved : shown));
    // The queue's copy is what opens next time, possibly before the next poll.
    queue.setData((visits) => visits.map((entry) => (entry.id === id ? saved : entry)));
    // Whatever was typed while the request ran is still unsaved.
    setEdits((all) => (all[id] === sent ? { ...all, [id]: undefined } : all));
  }

  const save = useAction(saveNotes, {
    failure: 'Could not save the visit.',
    onDone: () => toast.success('Visit saved.'),
  });

  /** Saves, then admits the patient to the bed or, without one, sends them to reception. */
  const end = useAction(
    async (open: ClinicVisit, bedId?: string) => {
      await saveNotes(open);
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
    open: visit && { visit, notes: notesOf(visit, edits[visit.id]) },
    isUnsaved: (id: string) => edits[id] !== undefined,
    show: setVisit,
    edit,
    save,
    end,
  };
}
