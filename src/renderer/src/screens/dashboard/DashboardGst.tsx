// The dashboard's GST card, with its own dates and its own PDF. It covers every branch.
import { dayString } from '@shared/days';
import type { GstReport } from '@shared/routes/gst';
import type { ReportSection } from '@shared/routes/print';
import type { Period } from '@shared/routes/reports';
import {
  billsSection,
  GstPanel,
  gstPdfSections,
  periodText,
  usePdfExport,
} from '../../features/reports';
import { api } from '../../lib/api';
import { money } from '../../lib/format';
import { toastFailure, useLoad } from '../../state';
import { Button, DateRange, Skeleton } from '../../ui';
import { useMonthSoFar } from './use-month-so-far';

async function salesSection(period: Period): Promise<ReportSection> {
  const heading = 'Sales summary';
  try {
    const { grossSales, refunds, netSales, orderCount } = await api.reports.z(
      period.from,
      period.to,
    );
    return {
      heading,
      rows: [
        ['Period', periodText(period)],
        ['Gross sales', money(grossSales)],
        ['Refunds', money(-refunds)],
        ['Net sales', money(netSales)],
        ['Receipts', String(orderCount)],
      ],
    };
  } catch (error) {
    toastFailure(error, 'The sales summary is missing from this report.');
    return { heading, rows: [] };
  }
}

async function gstPdf(report: GstReport) {
  const { from, to } = report;
  const [sales, bills] = await Promise.all([
    salesSection({ from, to }),
    // Without its status, a voided bill would read as a sale that the tax figures leave out.
    billsSection({ from, to }, (status) => status !== 'paid'),
  ]);
  return {
    title: `${report.taxLabel} report — ${dayString(from)} to ${dayString(to)}`,
    sections: [sales, ...gstPdfSections(report), bills],
  };
}

interface DashboardGstProps {
  canLoad: boolean;
  /** The other cards may then be for one branch only. */
  hasBranches: boolean;
}

export function DashboardGst({ canLoad, hasBranches }: DashboardGstProps) {
  const { days, period, isComplete } = useMonthSoFar();
  const gst = useLoad(() => api.reports.gst(period.from, period.to), [period], {
    enabled: canLoad && isComplete,
  });
  const pdf = usePdfExport(gstPdf);
  const { data: report } = gst;
  if (gst.error) return null;
  if (!report) return <Skeleton className="h-64 shrink-0" />;
  return (
    <GstPanel
      compact
      report={report}
      scope={hasBranches && 'all branches'}
      onChanged={gst.reload}
      controls={
        <>
          <DateRange compact {...days} />
          <Button
            size="sm"
            icon="download"
            disabled={!gst.isCurrent || gst.loading}
            loading={pdf.busy}
            onClick={() => pdf.run(report)}
          >
            Download PDF
          </Button>
        </>
      }
    />
  );
}
