// Saves a report as a PDF, and builds the parts that every printed report has.
import type { OrderStatus } from '@shared/routes/orders';
import type { ReportSection } from '@shared/routes/print';
import type { Period, ReportQuery } from '@shared/routes/reports';
import { api } from '../../lib/api';
import { dateTime, joinFacts, money } from '../../lib/format';
import { type Action, toast, toastFailure, useAction } from '../../state';

const MAX_BILLS = 1000;

export const periodText = ({ from, to }: Period): string => `${dateTime(from)} to ${dateTime(to)}`;

/** Lists the newest bills of any status. A failed request is shown, and leaves the section empty. */
export async function billsSection(
  query: ReportQuery,
  showsStatus: (status: OrderStatus) => boolean,
): Promise<ReportSection> {
  const { items, total } = await api.orders.list({ ...query, limit: MAX_BILLS }).catch((error) => {
    toastFailure(error, 'The bills are missing from this report.');
    return { items: [], total: 0 };
  });
  return {
    heading: `Bills (${items.length}${total > items.length ? ` of ${total}` : ''})`,
    rows: items.map((bill) => [
      joinFacts(
        `#${bill.orderNo}`,
        dateTime(bill.createdAt),
        showsStatus(bill.status) && (bill.status === 'credit' ? 'pay later' : bill.status),
        bill.customerName || 'Walk-in',
        bill.userName && `by ${bill.userName}`,
      ),
      money(bill.total),
    ]),
  };
}

interface PrintedReport {
  title: string;
  sections: ReportSection[];
  /** The id of the branch that the figures are for; absent when they cover all branches. */
  branch?: string;
}

/** Sections without rows are left out. The saved file is shown in its folder. */
export function usePdfExport<Input>(
  build: (input: Input) => Promise<PrintedReport>,
): Action<[Input]> {
  async function save(input: Input): Promise<string> {
    const { title, sections, branch } = await build(input);
    return api.print.report(
      title,
      sections.filter(({ rows }) => rows.length > 0),
      branch,
    );
  }
  return useAction(save, {
    failure: 'The PDF could not be made.',
    onDone(path) {
      toast.success('Report saved as PDF.', path);
      void api.sys.showItem(path);
    },
  });
}
