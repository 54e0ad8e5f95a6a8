// The end-of-day page: the Z summary, GST, staff and the audit trail, and all of it as a PDF.
import { isoDay } from '@shared/days';
import { useMemo, useState } from 'react';
import { GstPanel, periodText, usePdfExport } from '../../features/reports';
import { useApp, useLoad } from '../../state';
import {
  Button,
  DateRange,
  Loaded,
  Page,
  Segmented,
  type SegmentedOption,
  Select,
  Skeleton,
} from '../../ui';
import { AuditTrail } from './AuditTrail';
import { businessReport } from './business-report';
import { loadFigures } from './figures';
import { bounds, type PeriodChoice } from './period';
import { SalesSummary, SummaryPlaceholder } from './SalesSummary';
import { StaffBoard } from './StaffBoard';

/**
 * "custom" is the choice that brings up the date fields in the toolbar; the others leave them
 * hidden.
 */
const PERIODS: SegmentedOption<PeriodChoice>[] = [
  { value: 'today', label: 'Today' },
  { value: 'yesterday', label: 'Yesterday' },
  { value: 'week', label: '7 days' },
  { value: 'month', label: '30 days' },
  { value: 'custom', label: 'Dates' },
];

/**
 * Each value needs an option in tabsFor and a branch in the page body; without the branch the tab
 * would open empty.
 */
type Tab = 'summary' | 'gst' | 'staff' | 'audit';

/**
 * A tax label of "GST" gives "GST (CGST/SGST)". While the settings are not loaded, or the label is
 * empty, the tab reads just "GST".
 */
const tabsFor = (taxLabel: string | undefined): SegmentedOption<Tab>[] => [
  { value: 'summary', label: 'Sales summary', icon: 'chart' },
  { value: 'gst', label: taxLabel ? `${taxLabel} (CGST/SGST)` : 'GST', icon: 'receipt' },
  { value: 'staff', label: 'Staff', icon: 'users' },
  { value: 'audit', label: 'Audit trail', icon: 'shield' },
];

export function ReportsPage() {
  const taxLabel = useApp(({ settings }) => settings?.taxLabel);
  const [tab, setTab] = useState<Tab>('summary');
  const [choice, setChoice] = useState<PeriodChoice>('today');
  // The initializer runs once, on mount. Later each change of the date fields puts a new object
  // here, and that is what makes the period below be worked out again.
  const [days, setDays] = useState(() => ({ from: isoDay(-29), to: isoDay() }));
  // Undefined stands for all branches. The select can hold only strings, so it shows that as ''
  // and turns '' back into undefined when chosen.
  const [branch, setBranch] = useState<string>();
  // Fixed when chosen, so that a drawer counted past midnight keeps its day.
  const period = useMemo(() => bounds(choice, days.from, days.to), [choice, days]);
  // The dependencies are the two ends of the period and not the period object, so a change of
  // label alone asks for nothing new. All four tabs read this one result; changing tabs loads
  // nothing.
  const figures = useLoad(() => loadFigures(period, branch), [period.from, period.to, branch]);
  const pdf = usePdfExport(businessReport);

  // Taken from the loaded figures, so the branch select stays hidden until they arrive, and also
  // when there is just one branch.
  const branches = figures.data?.z.branches ?? [];
  // Holds the figures themselves, or something falsy while they are loading or not current. This
  // keeps the PDF from putting the newly chosen period's label on the figures of the last one.
  const printable = figures.isCurrent && !figures.loading && figures.data;
  // Ends the sentence "No sales recorded …": "Yesterday" becomes "yesterday", while chosen dates
  // need words of their own.
  const when = choice === 'custom' ? 'in these dates' : period.label.toLowerCase();

  // The audit list is keyed by the period in z, the one that was loaded, so its page resets when
  // the new entries arrive and not when the button is pressed. A change in the GST panel reloads
  // everything, because the summary's tax tile shows what is still due.
  return (
    <Page
      eyebrow="End of day"
      title="Reports & reconciliation"
      subtitle={`${period.label} · ${periodText(period)}`}
      bodyKey={tab}
      actions={
        <>
          {branches.length > 1 && (
            <Select
              aria-label="Branch"
              className="w-44"
              options={[
                { value: '', label: 'All branches' },
                ...branches.map(({ id, name }) => ({ value: id, label: name })),
              ]}
              value={branch ?? ''}
              onChange={({ target }) => setBranch(target.value || undefined)}
            />
          )}
          <Segmented aria-label="Period" options={PERIODS} value={choice} onChange={setChoice} />
          <Button icon="refresh" loading={figures.loading} onClick={figures.reload}>
            Refresh
          </Button>
          <Button
            variant="primary"
            icon="download"
            disabled={!printable}
            loading={pdf.busy}
            onClick={() =>
              printable &&
              pdf.run({
                ...printable,
                periodLabel: period.label,
                branch,
                taxLabel,
              })
            }
          >
            Download PDF
          </Button>
        </>
      }
      toolbar={
        <>
          <Segmented
            aria-label="Report"
            options={tabsFor(taxLabel)}
            value={tab}
            onChange={setTab}
          />
          {choice === 'custom' && (
            <DateRange {...days} onChange={(from, to) => setDays({ from, to })} />
          )}
        </>
      }
    >
      <Loaded
        load={figures}
        placeholder={tab === 'summary' ? <SummaryPlaceholder /> : <Skeleton className="h-72" />}
      >
        {({ z, gst, staff, audit }) => (
          <>
            {tab === 'summary' && <SalesSummary z={z} gst={gst} taxLabel={taxLabel} when={when} />}
            {tab === 'gst' && <GstPanel report={gst} onChanged={figures.reload} />}
            {tab === 'staff' && <StaffBoard report={staff} />}
            {tab === 'audit' && <AuditTrail key={periodText(z)} entries={audit} />}
          </>
        )}
      </Loaded>
    </Page>
  );
}
