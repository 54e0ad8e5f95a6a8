// The nursing station: who waits for which doctor, each ward's beds, and what was given in them.
import { hasRole } from '@shared/roles';
import type { ClinicBed, ClinicVisit, GivenItem } from '@shared/routes/clinic';
import { useEffect, useEffectEvent } from 'react';
import { api } from '../../lib/api';
import { joinFacts, money } from '../../lib/format';
import {
  AdditionsOf,
  confirm,
  toast,
  useAction,
  useApp,
  useLoad,
  useOpened,
  useSaveAll,
} from '../../state';
import { Badge, Button, cx, Icon, Page, SettingsCard, SkeletonRows } from '../../ui';
import { BedsCard } from './BedsCard';
import { GivenList, GivenPicker, useIsItemBegun } from './given';
import { DISCHARGE_MESSAGE, POLL_MS, patientLine, since } from './labels';
import { Problem, reveal, StatusBadge } from './parts';

async function loadWard() {
  const [board, beds] = await Promise.all([api.clinic.board(), api.clinic.beds()]);
  return { board, beds };
}

const TILES = 'grid grid-cols-[repeat(auto-fill,minmax(14.5rem,1fr))] gap-2.5';

export function WardPage() {
  const isManager = useApp((app) => hasRole(app.user?.role, 'manager'));
  const load = useLoad(loadWard, [], { pollMs: POLL_MS });
  const { board = [], beds = [] } = load.data ?? {};
  const [openId, openPanel, closePanel] = useOpened<string>();

  const today = board.filter(({ status }) => status === 'waiting' || status === 'with_doctor');
  const admitted = board.filter(({ status }) => status === 'admitted');
  const visitOf = ({ visitId }: ClinicBed) => admitted.find(({ id }) => id === visitId);

  const discharge = useAction(({ id }: ClinicVisit) => api.clinic.toBilling(id), {
    failure: 'Could not discharge.',
    onDone() {
      closePanel();
      return load.refresh();
    },
  });

  const { additions, saveAll } = useSaveAll(discharge.run);
  const isItemBegun = useIsItemBegun();

  // Another screen may discharge the patient whose panel is open.
  const hasLeft = board.some(({ id, status }) => id === openId && status !== 'admitted');
  const closeLeft = useEffectEvent(() => {
    const left = board.find(({ id }) => id === openId);
    if (left && isItemBegun(left.id)) {
      toast.warn(
        `${left.patient.name} was discharged before you recorded the last item.`,
        'It is not on the bill: tell reception.',
      );
    }
    closePanel();
  });
  useEffect(() => {
    if (hasLeft) closeLeft();
  }, [hasLeft]);

  async function askAndDischarge(visit: ClinicVisit) {
    // What was begun for this patient is recorded first, from its open panel.
    const isBegun = isItemBegun(visit.id);
    if (isBegun) openPanel(visit.id);
    const isConfirmed = await confirm({
      title: `Send ${visit.patient.name} for discharge?`,
      message: DISCHARGE_MESSAGE,
      confirmLabel: 'Send to reception',
    });
    if (isConfirmed) await (isBegun ? saveAll : discharge.run)(visit);
  }

  return (
    <Page
      eyebrow="Clinic"
      title="Ward"
      subtitle={
        load.data ? `${today.length} waiting or with a doctor · ${admitted.length} admitted` : null
      }
    >
      <Problem message={load.error} />
      {load.loading && <SkeletonRows count={3} rowClassName="h-28" />}
      {load.data && <Bookings visits={today} />}
      {[...new Set(beds.map(({ ward }) => ward))].map((ward) => {
        const wardBeds = beds.filter((bed) => bed.ward === ward);
        const open = wardBeds.map(visitOf).find((visit) => visit?.id === openId);
        return (
          <SettingsCard dense key={ward} title={ward}>
            <ul className={TILES}>
              {wardBeds.map((bed) => (
                <BedTile
                  key={bed.id}
                  bed={bed}
                  visit={visitOf(bed)}
                  isOpen={open !== undefined && open.id === bed.visitId}
                  onOpen={openPanel}
                  onClose={closePanel}
                  onDischarge={askAndDischarge}
                />
              ))}
            </ul>
            {open && (
              <AdditionsOf value={additions}>
                <Medicines key={open.id} visit={open} onChange={load.refresh} />
              </AdditionsOf>
            )}
          </SettingsCard>
        );
      })}
      {isManager && load.data && (
        <BedsCard beds={beds} onChange={(beds) => load.setData((data) => ({ ...data, beds }))} />
      )}
    </Page>
  );
}

function Bookings({ visits }: { visits: ClinicVisit[] }) {
  const doctors = [...new Set(visits.map(({ doctorName }) => doctorName))].sort();
  return (
    <SettingsCard dense title="Today's bookings by doctor">
      {visits.length === 0 && <p className="text-sm text-muted">Nobody is waiting.</p>}
      <ul className="grid grid-cols-[repeat(auto-fit,minmax(14.5rem,1fr))] gap-2.5 empty:hidden">
        {doctors.map((doctor) => (
          <li key={doctor} className="rounded-field border border-line p-3">
            <p className="mb-2 font-semibold wrap-anywhere">{doctor}</p>
            <div className="flex flex-wrap gap-1.5">
              {visits
                .filter(({ doctorName }) => doctorName === doctor)
                .map((visit) => (
                  <Badge
                    key={visit.id}
                    tone={visit.status === 'with_doctor' ? 'brand' : 'muted'}
                    icon={visit.status === 'with_doctor' ? 'stethoscope' : undefined}
                    title={joinFacts(patientLine(visit), since(visit.entryAt))}
                    className="h-7! text-xs!"
                  >
                    {visit.tokenNo} {visit.patient.name.split(' ')[0]}
                  </Badge>
                ))}
            </div>
          </li>
        ))}
      </ul>
    </SettingsCard>
  );
}

interface BedTileProps {
  bed: ClinicBed;
  visit: ClinicVisit | undefined;
  isOpen: boolean;
  onOpen: (visitId: string) => void;
  onClose: () => void;
  onDischarge: (visit: ClinicVisit) => void;
}

function BedTile({ bed, visit, isOpen, onOpen, onClose, onDischarge }: BedTileProps) {
  return (
    <li
      aria-label={bed.name}
      className={cx(
        'flex flex-col gap-1 rounded-field border p-3 wrap-anywhere',
        visit ? 'border-brand/40 bg-brand-soft' : 'border-line',
      )}
    >
      <p className="flex flex-wrap items-center gap-x-2">
        <Icon name="bed" size={17} className={visit ? 'text-brand-ink' : 'text-muted'} />
        <span className="max-w-[calc(100%-2rem)] grow font-bold">{bed.name}</span>
        <span className="shrink-0 text-xs text-muted">{money(bed.rate)}/day</span>
      </p>
      {visit ? (
        <>
          <p className="font-semibold">{patientLine(visit)}</p>
          <p className="text-xs text-muted">
            {joinFacts(visit.doctorName, since(visit.admittedAt))}
          </p>
          <div className="mt-auto grid grid-cols-2 gap-2 pt-2">
            <Button
              size="sm"
              aria-expanded={isOpen}
              onClick={() => (isOpen ? onClose() : onOpen(visit.id))}
            >
              {isOpen ? 'Close' : 'Medicines'}
            </Button>
            <Button size="sm" onClick={() => onDischarge(visit)}>
              Discharge
            </Button>
          </div>
        </>
      ) : (
        <p className="text-sm text-muted">Free</p>
      )}
    </li>
  );
}

function Medicines({ visit, onChange }: { visit: ClinicVisit; onChange: () => void }) {
  async function give(item: GivenItem, entryId: string) {
    try {
      await api.clinic.addGiven(visit.id, { ...item, entryId });
      toast.success(`${item.name} recorded for ${visit.patient.name}.`);
    } finally {
      // After a failure too: only the response may have been lost, and the list shows it.
      onChange();
    }
  }
  return (
    <div
      ref={reveal}
      data-avoid-toasts
      className="flex scroll-mb-6 flex-col gap-3 border-t border-line pt-3"
    >
      <div className="flex items-center justify-between gap-3">
        <h3 className="font-semibold wrap-anywhere">{patientLine(visit)} · given on the ward</h3>
        <StatusBadge status={visit.status} />
      </div>
      <GivenPicker visitId={visit.id} label="Record" onAdd={give} />
      <GivenList items={visit.given} />
    </div>
  );
}
