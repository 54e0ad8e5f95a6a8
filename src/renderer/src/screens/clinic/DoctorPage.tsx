// The consulting room: a doctor's queue on the left, the open visit on the right.

import type { ClinicVisit } from '@shared/routes/clinic';
import { useState } from 'react';
import { api } from '../../lib/api';
import { joinFacts } from '../../lib/format';
import { toast, useAction, useApp, useLastChoice, useLoad } from '../../state';
import {
  Badge,
  Button,
  Card,
  cx,
  EmptyState,
  Page,
  Select,
  SettingsCard,
  Skeleton,
} from '../../ui';
import { POLL_MS, since } from './labels';
import { Problem, VisitSummary } from './parts';
import { useConsultation } from './use-consultation';
import { VisitEditor } from './VisitEditor';

export function DoctorPage() {
  const user = useApp((app) => app.user);
  const isDoctor = user?.role === 'doctor';
  const doctors = useLoad(api.clinic.doctors, [], { enabled: !isDoctor, retryMs: POLL_MS });
  const [chosenId, setChosenId] = useState('');
  const doctor = doctors.data?.find(({ id }) => id === chosenId) ?? doctors.data?.[0];
  const queue = useLoad(() => api.clinic.queue(doctor?.id), [doctor?.id], {
    enabled: isDoctor || doctor !== undefined,
    pollMs: POLL_MS,
    discardStale: true,
  });
  const consultation = useConsultation(queue);
  const { open } = consultation;

  const choose = useLastChoice();
  const callNext = useAction((_: () => boolean, id?: string) => api.clinic.call(id, doctor?.id), {
    failure: 'Could not call the patient.',
    onDone(visit, isLastChoice) {
      if (!visit) return void toast.info('Nobody is waiting.');
      // By now the doctor may be writing on another patient.
      if (isLastChoice()) consultation.show(visit);
      void queue.refresh();
    },
  });

  const visits = queue.data ?? [];
  // A clinic without a doctor has no queue to load.
  const isKnown = queue.data !== undefined || doctors.data?.length === 0;
  const admitted = visits.filter(({ status }) => status === 'admitted').length;

  function openVisit(visit: ClinicVisit) {
    const isLastChoice = choose(visit.id);
    if (visit.status === 'waiting') void callNext.run(isLastChoice, visit.id);
    else consultation.show(visit);
  }

  return (
    <Page
      eyebrow="Clinic"
      title={isDoctor ? 'My patients' : "Doctor's queue"}
      subtitle={isDoctor ? user.name : doctor?.name}
      actions={
        <>
          {doctor && (
            <Select
              aria-label="Doctor"
              className="w-52"
              options={doctors.data?.map(({ id, name }) => ({ value: id, label: name })) ?? []}
              value={doctor.id}
              onChange={({ target }) => setChosenId(target.value)}
            />
          )}
          <Button
            // Remounted, so that a double tap can't call two patients, however fast the server is.
            key={open?.visit.id}
            variant="primary"
            icon="arrowRight"
            loading={callNext.busy}
            onClick={() => callNext.run(choose('next'))}
          >
            Call next
          </Button>
        </>
      }
    >
      <Problem message={queue.error ?? doctors.error} />
      <div className="grid items-start gap-4 lg:grid-cols-[20rem_minmax(0,1fr)]">
        <SettingsCard
          dense
          title={isKnown ? `Today · ${visits.length - admitted} · admitted ${admitted}` : 'Today'}
          className="lg:sticky lg:top-0"
        >
          {(queue.loading || doctors.loading) && <Skeleton className="fade-in-late h-14" />}
          {isKnown && visits.length === 0 && (
            <p className="text-sm text-muted">No patients waiting.</p>
          )}
          <ul className="-m-2 max-h-72 overflow-y-auto p-1 empty:hidden lg:max-h-[62vh]">
            {visits.map((visit, place) => {
              const isOpen = visit.id === open?.visit.id;
              return (
                <li key={visit.id} data-place={place}>
                  <button
                    type="button"
                    aria-current={isOpen}
                    onClick={() => openVisit(visit)}
                    className={cx(
                      'control block w-full rounded-field border p-2',
                      isOpen ? 'border-brand bg-raised' : 'border-transparent hover:bg-raised',
                    )}
                  >
                    <VisitSummary
                      visit={visit}
                      icon={visit.status === 'admitted' ? 'bed' : undefined}
                      detail={joinFacts(
                        visit.bedLabel || visit.complaint,
                        since(visit.admittedAt || visit.entryAt),
                      )}
                    />
                    {!isOpen && consultation.isUnsaved(visit) && (
                      <Badge tone="warn" icon="pencil" className="mt-1 ml-13 flex!">
                        Unsaved notes
                      </Badge>
                    )}
                  </button>
                </li>
              );
            })}
          </ul>
        </SettingsCard>
        {open ? (
          // Until the patient who is being called is there, notes would go into the last one's.
          <div inert={callNext.running?.[0]()} className="min-w-0 inert:opacity-50">
            <VisitEditor key={open.visit.id} {...open} consultation={consultation} />
          </div>
        ) : (
          <Card>
            <EmptyState
              icon="users"
              title="No patient open"
              detail="Call the next token, or choose a patient from your list."
            />
          </Card>
        )}
      </div>
    </Page>
  );
}
