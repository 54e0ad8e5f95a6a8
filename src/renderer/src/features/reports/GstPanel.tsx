// The tax collected in a period, what was paid of it and what is left.

import { BALANCE_TOLERANCE } from '@shared/money';
import { hasRole } from '@shared/roles';
import type { GstReport } from '@shared/routes/gst';
import { plural } from '@shared/words';
import type { ReactNode } from 'react';
import { date, joinFacts, money } from '../../lib/format';
import { useApp, useOpened } from '../../state';
import { Button, EmptyState, SettingsCard, Stat, StatGrid } from '../../ui';
import { GstDetails } from './GstDetails';
import { GstSettings } from './GstSettings';
import { halvesText } from './gst-text';
import { RecordGstPayment } from './RecordGstPayment';

interface GstPanelProps {
  /**
   * Null and undefined are treated alike and lead to the "not available" notice. The panel has no
   * loading state, so a host that is still waiting has to show that itself.
   */
  report: GstReport | null | undefined;
  /** Called after a payment or the settings changed; the host loads the report again. */
  onChanged: () => unknown;
  /** Which branches the report covers, if that needs saying. */
  scope?: string | false;
  /** Leaves out the rates, months and payments. */
  compact?: boolean;
  /** The host's own controls, shown before the panel's buttons. */
  controls?: ReactNode;
}

/**
 * Shows the report's figures as they arrive and leaves the arithmetic to whoever built it. Both
 * dialogs are rendered with the panel and end in onChanged, which is how new figures get here
 * after a save.
 */
export function GstPanel({ report, onChanged, scope, compact, controls }: GstPanelProps) {
  // Hides the settings and payment buttons from lower roles; the host's own controls are shown
  // either way.
  const canManage = useApp(({ user }) => hasRole(user?.role, 'manager'));
  // One value names the open dialog, so settings and payment can't be open together.
  const [dialog, open, close] = useOpened<'settings' | 'payment'>();
  // This early return has to stay below the hooks, because React needs the same hooks in the same
  // order on every render, with or without a report.
  if (!report) {
    return (
      <EmptyState
        icon="receipt"
        title="GST is not available"
        detail="Only managers and owners can see GST."
      />
    );
  }
  // The paid and due figures belong to the report's dates, while owedToDate covers all bills and
  // payments, so the two balances can differ. A due total of -150 reads "Paid in advance" with 150
  // and "Nothing due for these dates". At exactly 0 the label is "Still to pay", and the warning
  // colour waits until the total exceeds the tolerance.
  const { taxLabel: label, due, paid, owedToDate, refundedTax } = report;
  return (
    <SettingsCard
      icon="receipt"
      title={`${label}: CGST and SGST`}
      description={joinFacts(
        `${date(report.from)} to ${date(report.to)}`,
        plural(report.bills, 'bill'),
        scope,
        report.taxNumber,
      )}
      aside={
        <>
          {controls}
          {canManage && (
            <>
              <Button size="sm" icon="gear" onClick={() => open('settings')}>
                {label} settings
              </Button>
              <Button size="sm" variant="primary" icon="plus" onClick={() => open('payment')}>
                Record a payment
              </Button>
            </>
          )}
        </>
      }
    >
      <StatGrid>
        <Stat
          inset
          label={`${label} collected`}
          value={money(report.tax)}
          sub={`on ${money(report.taxableSales)} of sales`}
        />
        <Stat inset label="CGST" value={money(report.cgst)} sub={`SGST ${money(report.sgst)}`} />
        <Stat inset label="Paid" value={money(paid.total)} sub={halvesText(paid)} tone="brand" />
        <Stat
          inset
          label={due.total >= 0 ? 'Still to pay' : 'Paid in advance'}
          value={money(Math.abs(due.total))}
          sub={due.total > 0 ? halvesText(due) : 'Nothing due for these dates'}
          tone={due.total > BALANCE_TOLERANCE ? 'warn' : 'brand'}
        />
      </StatGrid>
      <div className="grid gap-1 text-xs text-muted">
        {!report.split && (
          <p>
            Bills print one {label} line. Each rate still splits half CGST and half SGST here; turn
            on the split in {label} settings to print it on bills too.
          </p>
        )}
        <p>
          Owed to date (all bills, less all payments):{' '}
          <b className={owedToDate > BALANCE_TOLERANCE ? 'text-warn' : 'text-brand-ink'}>
            {money(owedToDate)}
          </b>
          {refundedTax > 0 && ` · ${money(refundedTax)} given back on refunds is already taken off`}
        </p>
      </div>
      {!compact && <GstDetails report={report} onChanged={onChanged} />}
      <GstSettings open={dialog === 'settings'} onClose={close} onSaved={onChanged} />
      <RecordGstPayment
        open={dialog === 'payment'}
        report={report}
        onClose={close}
        onDone={() => {
          // RecordGstPayment doesn't close itself after saving, so without this call it would stay
          // open over the new figures. GstSettings does close itself, which is why it gets
          // onChanged directly.
          close();
          return onChanged();
        }}
      />
    </SettingsCard>
  );
}
