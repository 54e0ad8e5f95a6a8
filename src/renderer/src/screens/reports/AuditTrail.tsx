// The period's voids, refunds, overrides and price changes, among the latest entries of the audit log.

import type { AuditEntry } from '@shared/routes/reports';
import { parseJson, recordOf } from '@shared/values';
import { plural } from '@shared/words';
import { useRef, useState } from 'react';
import { dateTime, joinFacts, relative } from '../../lib/format';
import { Badge, cx, EmptyState, Icon, Pager, SettingsCard, TitleCell } from '../../ui';

/**
 * The word may stand anywhere in the action name, in lower case, and the first match wins: a name
 * with both "refund" and "discount" in it gets the danger colours. A new kind of action falls
 * through to the muted look.
 */
function lookOf(action: string) {
  if (/void|refund/.test(action))
    return { icon: 'warning', colors: 'bg-danger-soft text-danger' } as const;
  if (/override|discount/.test(action))
    return { icon: 'warning', colors: 'bg-warn-soft text-warn' } as const;
  return { icon: 'info', colors: 'bg-raised text-muted' } as const;
}

/**
 * Null when the entry's meta holds no approver as a string, so an ordinary action gets no approval
 * note.
 */
function approvalOf({ meta }: AuditEntry): string | null {
  const { approvedBy } = recordOf(parseJson(meta));
  return typeof approvedBy === 'string' ? `approved by ${approvedBy}` : null;
}

/** More than a week has. A whole year on one page would take seconds to draw. */
const PAGE_SIZE = 300;

export function AuditTrail({ entries }: { entries: readonly AuditEntry[] }) {
  // Counts from zero: page 1 shows entries 300 to 599. ReportsPage keys this component by the
  // loaded period, so another period starts again at page 0, while a refresh of the same one keeps
  // the page.
  const [page, setPage] = useState(0);
  const list = useRef<HTMLUListElement>(null);
  function turnTo(next: number) {
    setPage(next);
    // React draws the new page after this handler, so the row found here is still the old page's
    // first. It marks the top of the list all the same, and "nearest" scrolls nothing if that row
    // is already in view.
    list.current?.firstElementChild?.scrollIntoView({ block: 'nearest' });
  }
  return (
    <SettingsCard
      icon="shield"
      title="Audit trail"
      description="Every void, refund, override and price change in these dates on this till, with who did it."
      aside={<Badge tone="muted">{plural(entries.length, 'entry', 'entries')}</Badge>}
    >
      {entries.length === 0 ? (
        <EmptyState
          icon="shield"
          title="Nothing logged yet"
          detail="Sensitive actions are recorded here as they happen."
        />
      ) : (
        <>
          <ul ref={list} className="divide-y divide-line">
            {entries.slice(page * PAGE_SIZE, (page + 1) * PAGE_SIZE).map((entry) => (
              <AuditRow key={entry.id} entry={entry} />
            ))}
          </ul>
          <Pager page={page} pageSize={PAGE_SIZE} total={entries.length} onChange={turnTo} />
        </>
      )}
    </SettingsCard>
  );
}

function AuditRow({ entry }: { entry: AuditEntry }) {
  const { icon, colors } = lookOf(entry.action);
  // Entity "order" with id "3f2a9c1e-77b0" gives "order 3f2a9c1e". Either part may be missing; the
  // trim removes the space that would be left over.
  const subject = `${entry.entity ?? ''} ${entry.entity_id?.slice(0, 8) ?? ''}`.trim();
  return (
    <li className="grid grid-cols-[minmax(0,1fr)_auto] items-center gap-4 py-2.5">
      <TitleCell
        title={entry.action.replace(/[._]/g, ' ')}
        detail={joinFacts(entry.user_name ?? 'System', approvalOf(entry), subject)}
        lead={
          <span className={cx('grid size-9 place-items-center rounded-field', colors)}>
            <Icon name={icon} size={16} />
          </span>
        }
      />
      <span title={dateTime(entry.created_at)} className="text-xs text-muted">
        {relative(entry.created_at)}
      </span>
    </li>
  );
}
