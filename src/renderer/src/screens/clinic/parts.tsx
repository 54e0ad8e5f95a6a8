// The small pieces that the clinic's pages share.
import type { ClinicVisit, VisitStatus } from '@shared/routes/clinic';
import { Badge, Icon, Notice, takesKeys } from '../../ui';
import { CLINIC_STATUS_LABEL, patientLine, TONE } from './labels';

/** A `ref` that scrolls its element into view when it appears. */
export function reveal(element: HTMLElement | null): void {
  element?.scrollIntoView({ block: 'nearest' });
}

/** Moves the focus to where the next record begins, unless the user types or chooses elsewhere. */
export function focusNext(field: HTMLInputElement | null): void {
  const isTaken = document.activeElement?.matches('input, select') || !takesKeys(field);
  if (!isTaken) field?.focus({ preventScroll: true });
}

export function StatusBadge({ status }: { status: VisitStatus }) {
  return <Badge tone={TONE[status]}>{CLINIC_STATUS_LABEL[status]}</Badge>;
}

/** The last load's failure. The lists below it stay as they were. */
export function Problem({ message }: { message: string | null }) {
  return message && <Notice tone="warn">{message}</Notice>;
}

interface VisitSummaryProps {
  visit: ClinicVisit;
  detail: string;
  /** Shown instead of the token number. */
  icon?: 'bed';
}

/** One visit in a list: its token, its patient and its status. */
export function VisitSummary({ visit, detail, icon }: VisitSummaryProps) {
  return (
    <span className="flex w-full items-start gap-3 text-left">
      <span className="grid h-10 min-w-10 shrink-0 place-items-center rounded-field bg-brand-soft px-1.5 text-base font-bold text-brand-ink">
        {icon ? <Icon name={icon} size={19} /> : visit.tokenNo}
      </span>
      <span className="min-w-0 flex-1 wrap-anywhere">
        <span className="flex flex-wrap items-center justify-between gap-x-2">
          <span className="flex-[1_1_8rem] font-semibold text-ink">{patientLine(visit)}</span>
          <StatusBadge status={visit.status} />
        </span>
        <span className="mt-0.5 line-clamp-2 text-xs text-muted">{detail}</span>
      </span>
    </span>
  );
}
