// The advice that follows from the sales insights.
import { LOCALE } from '@shared/locale';
import type { InsightsReport } from '@shared/routes/insights';
import { hourName } from '@shared/words';
import { readStored } from '../core/settings';
import { largest } from './sums';

/**
 * Finished insight figures are turned into short sentences of advice. `insightTips` collects the
 * candidates in a fixed order, and a candidate without enough figures behind it yields null,
 * undefined or an empty list and drops out. Apart from the stored currency symbol, everything
 * comes from the arguments.
 */
type Figures = Omit<InsightsReport, 'tips'>;
type Weekdays = InsightsReport['weekdays'];

const CENTS = { minimumFractionDigits: 2, maximumFractionDigits: 2 };

const money = (amount: number): string =>
  `${readStored('currencySymbol') ?? ''}${amount.toLocaleString(LOCALE, CENTS)}`;

function dayTips({ peak }: Figures, weekdays: Weekdays): string[] {
  // `peak.day` is null when no weekday took any money. Nothing is found then, and the early return
  // also protects the division below from a best day of 0.
  const best = weekdays.find(({ label }) => label === peak.day);
  const quiet = largest(weekdays, ({ avgRevenue }) => -avgRevenue);
  if (!best || !quiet) return [];
  const tips = [
    `${best.label} is your strongest day — on average ${money(best.avgRevenue)} in sales. Have your best staff and full stock ready.`,
  ];
  // With averages of 200 and 150 the gap is 25, just enough for the tip. If only one weekday
  // occurred, it is both best and quietest and the gap is 0.
  const gap = Math.round((1 - quiet.avgRevenue / best.avgRevenue) * 100);
  if (gap >= 25) {
    tips.push(
      `${quiet.label} sells ${gap}% less than ${best.label}. A ${quiet.label}-only offer could fill it.`,
    );
  }
  return tips;
}

function memberTip({ members, walkIns }: Figures['customers']): string | null {
  if (walkIns.bills > 0 && members.bills === 0) {
    return 'No sales were linked to members yet. Use “Member” on the ticket to see who your regulars are.';
  }
  // Written as a negation so that NaN is turned away along with 0 before the division.
  if (!(walkIns.avgTicket > 0)) return null;
  const times = members.avgTicket / walkIns.avgTicket;
  // Averages of 60 and 50 give 1.2 and a tip; between 0.85 and 1.15 the groups are too close for
  // advice.
  if (times >= 1.15) {
    return `Members spend ${times.toFixed(1)}× more per bill than walk-in customers. Ask walk-ins to join.`;
  }
  return times <= 0.85
    ? 'Walk-in customers spend more per bill than members. A member reward on bigger bills could lift member spend.'
    : null;
}

/** `weekdays` are those that occurred in the period. */
export function insightTips(figures: Figures, weekdays: Weekdays): string[] {
  const { window } = figures.peak;
  const [best] = figures.products;
  // The filter removes the null or undefined that a missing window, product or member tip leaves
  // behind.
  return [
    ...dayTips(figures, weekdays),
    window &&
      `${hourName(window.from)}–${hourName(window.to)} brings ${window.share}% of sales. Avoid breaks and restocking then.`,
    best &&
      `${best.name} (${best.category}) is your best seller — ${best.qty} sold. Keep it well stocked and easy to find.`,
    memberTip(figures.customers),
  ].filter((tip) => typeof tip === 'string');
}
