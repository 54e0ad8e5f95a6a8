// The clinic's front desk: registration on the left, the day's visits on the right.
import type { ClinicVisit, VisitStatus } from '@shared/routes/clinic';
import type { ReactNode } from 'react';
import { useNavigate } from 'react-router';
import { api } from '../../lib/api';
import { joinFacts, money } from '../../lib/format';
import { toast, useAction, useLastChoice, useLoad } from '../../state';
import { Button, Page, ScrollArea, SettingsCard, Skeleton } from '../../ui';
import { POLL_MS, since } from './labels';
import { Problem, VisitSummary } from './parts';
import { RegistrationCard } from './RegistrationCard';
import { billVisit, reopenBill } from './visit-bill';

const COLUMNS: [status: VisitStatus, title: string][] = [
  ['waiting', 'Waiting'],
  ['with_doctor', 'With the doctor'],
  ['to_bill', 'Ready to bill'],
  ['admitted', 'Admitted'],
  ['billing', 'Bill open at the till'],
  ['closed', 'Paid today'],
];

export function ReceptionPage() {
  const navigate = useNavigate();
  // Polled too, because a doctor who was just added reaches the server with the next sync.
  const doctors = useLoad(api.clinic.doctors, [], { pollMs: POLL_MS });
  const board = useLoad(api.clinic.board, [], { pollMs: POLL_MS });

  const cancel = useAction(({ id }: ClinicVisit) => api.clinic.cancel(id), {
    failure: 'Could not cancel.',
    onDone: board.refresh,
  });
  const choose = useLastChoice();
  const bill = useAction(
    async (visit: ClinicVisit, _: () => boolean) => {
      if (visit.status === 'billing') return reopenBill(visit);
      const order = await billVisit(visit);
      if (order) {
        toast.success(
          `Bill ${order.orderNo} is open at the till.`,
          'Add any pharmacy medicines, then take payment.',
        );
      }
      return order !== null;
    },
    {
      failure: 'Could not open the bill.',
      onDone: (isOpen, _, isLastChoice) => isOpen && isLastChoice() && navigate('/sell'),
    },
  );
  const billButton = (visit: ClinicVisit) => ({
    size: 'sm' as const,
    loading: bill.running?.[0].id === visit.id,
    onClick: () => bill.run(visit, choose(visit.id)),
  });

  const footers: Partial<Record<VisitStatus, (visit: ClinicVisit) => ReactNode>> = {
    waiting: (visit) => (
      <Button
        size="sm"
        variant="plain"
        className="-my-1.5 ml-auto"
        loading={cancel.running?.[0].id === visit.id}
        onClick={() => cancel.run(visit)}
      >
        Cancel visit
      </Button>
    ),
    to_bill: (visit) => (
      <>
        {joinFacts(
          visit.given.length > 0 ? `${visit.given.length} given in clinic` : 'Consultation only',
          Boolean(visit.fee) && `fee ${money(visit.fee)}`,
        )}
        <Button variant="primary" icon="receipt" {...billButton(visit)}>
          Bill
        </Button>
      </>
    ),
    billing: (visit) => (
      <>
        Bill {visit.orderNo}: closes by itself once paid.
        {visit.orderNo && <Button {...billButton(visit)}>Open</Button>}
      </>
    ),
  };

  return (
    <Page eyebrow="Clinic" title="Patients" subtitle="Register, tokens and billing">
      <Problem message={board.error ?? doctors.error} />
      <div className="grid items-start gap-4 lg:grid-cols-[22.5rem_minmax(0,1fr)]">
        <RegistrationCard doctors={doctors.data} onRegistered={board.refresh} />
        <div className="@container">
          <div className="grid gap-4 @lg:grid-cols-2">
            {COLUMNS.map(([status, title]) => {
              const visits = board.data?.filter((visit) => visit.status === status) ?? [];
              return (
                <SettingsCard
                  dense
                  key={status}
                  title={board.data ? `${title} · ${visits.length}` : title}
                >
                  {board.loading && <Skeleton className="fade-in-late h-5" />}
                  {board.data && <VisitList visits={visits} footer={footers[status]} />}
                </SettingsCard>
              );
            })}
          </div>
        </div>
      </div>
    </Page>
  );
}

interface VisitListProps {
  visits: ClinicVisit[];
  footer?: (visit: ClinicVisit) => ReactNode;
}

function VisitList({ visits, footer }: VisitListProps) {
  if (visits.length === 0) return <p className="text-sm text-muted">Nobody.</p>;
  return (
    // Scrolls by itself, so that a long queue doesn't push "Ready to bill" off the screen.
    <ScrollArea className="-m-2 max-h-72 flex-none overscroll-auto! px-2! pb-0! low:max-h-56">
      <ul className="divide-y divide-line">
        {visits.map((visit, place) => (
          <li key={visit.id} data-place={place} className="py-2.5">
            <VisitSummary
              visit={visit}
              detail={joinFacts(visit.doctorName, visit.bedLabel, `${since(visit.entryAt)} ago`)}
            />
            {footer && (
              <div className="mt-1 flex items-center justify-between gap-3 text-xs text-muted">
                {footer(visit)}
              </div>
            )}
          </li>
        ))}
      </ul>
    </ScrollArea>
  );
}
