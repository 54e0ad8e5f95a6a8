/*
 * Renders the sales panel to static markup and checks the text shown for a flat series, both with
 * and without receipts in the period.
 */
import type { DashboardReport } from '@shared/routes/reports';
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, it } from 'vitest';
import { SalesStatistic } from './panels';

it.each([
  [0, 'No sales recorded in this period yet.'],
  [3, 'No takings from 08:00 on.'],
])('says of %i receipts, none of them in the chart’s hours: %s', (ordersToday, text) => {
  const series = [{ name: 'Sales', color: 'green', points: [0, 0] }];
  // The cast allows a partial report; without a revenue change the badge stays away.
  const stats = { ordersToday, series, seriesLabels: ['08:00', '10:00'] } as DashboardReport;
  expect(renderToStaticMarkup(<SalesStatistic stats={stats} loading={false} />)).toContain(text);
});
