// The sales insights: what sells, who buys it and when. Refunded bills are left out.
import { dayString, daysUntil } from '@shared/days';
import { r2 } from '@shared/money';
import { sumOf } from '@shared/numbers';
import type { CustomerSegment, InsightsReport } from '@shared/routes/insights';
import type { Period, ReportRange } from '@shared/routes/reports';
import { hourName } from '@shared/words';
import { sql } from '../../database/sql';
import { CREATED_IN_PERIOD, quarterHour, SOLD_AND_KEPT } from './bills';
import { IS_MEMBERS_BILL, itemSales, latestSoldLines } from './insight-items';
import { insightTips } from './insight-tips';
import { hourOf, rangeBounds } from './periods';
import { largest, ratio, shareOf, Tally } from './sums';

/**
 * Sales are first reduced to quarter-hour groups, and the totals, the weekday and hour tables and
 * the customer segments are all added up from these. The groups must be read first, because for
 * the range `all` the oldest one sets where the period starts. Products, member counts and the
 * latest lines come from queries of their own over that period. The tips are written last, from
 * the finished report.
 */
const DAY_LABELS = ['Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday', 'Sunday'];
const HOURS = [...Array(24).keys()];
/**
 * Longer periods, of about eleven years and up, are averaged as if they had this many days.
 */
const MAX_COUNTED_DAYS = 4000;

const COUNTED = `${CREATED_IN_PERIOD} AND ${SOLD_AND_KEPT}`;

/**
 * `getDay` starts at Sunday = 0. The shift makes Monday 0 and Sunday 6, the order of `DAY_LABELS`.
 */
const weekdayOf = (time: number): number => (new Date(time).getDay() + 6) % 7;

/** The bills of one quarter hour, either members' or walk-ins'. */
type BillGroup = Record<'at' | 'isMember' | 'bills' | 'revenue', number>;

/**
 * A quarter hour with both kinds of bill gives two rows. `at` is the time of the group's first
 * bill, which is enough to place the whole group in its hour and weekday. The oldest group comes
 * first, and `insights` relies on that.
 */
const billGroups = (period: Period): BillGroup[] =>
  sql<BillGroup>(
    `SELECT min(o.created_at) AS at, ${IS_MEMBERS_BILL} AS isMember, count(*) AS bills,
       total(o.total) AS revenue
     FROM orders o WHERE ${COUNTED} GROUP BY ${quarterHour('o.created_at')}, 2 ORDER BY 1`,
  ).all(period);

const totalsOf = (groups: readonly BillGroup[]) => ({
  bills: sumOf(groups, ({ bills }) => bills),
  revenue: r2(sumOf(groups, ({ revenue }) => revenue)),
});

/**
 * People are told apart by customer id, then by the name on the tab, then by the bill itself. Two
 * tab bills for "Ana" count as one person, two without a name as two. The prefix keeps a name from
 * matching a customer id.
 */
const countMembers = (period: Period): number =>
  sql<{ people: number }>(
    `SELECT count(DISTINCT coalesce(o.customer_id, 'tab:' || coalesce(nullif(o.customer_name, ''), o.id))) AS people
     FROM orders o WHERE ${COUNTED} AND ${IS_MEMBERS_BILL}`,
  ).get(period)?.people ?? 0;

/**
 * The join needs a customer id, so bills known as members' only through a tab payment are not
 * ranked here.
 */
const topMembers = (period: Period) =>
  sql<InsightsReport['customers']['topMembers'][number]>(
    `SELECT m.name, count(*) AS bills, total(o.total) AS revenue
     FROM orders o CROSS JOIN customers m ON m.id = o.customer_id
     WHERE ${COUNTED} GROUP BY m.id ORDER BY revenue DESC LIMIT 5`,
  )
    .all(period)
    .map((member) => ({ ...member, revenue: r2(member.revenue) }));

/** How often the weekday occurs in the period. */
function occurrences(weekday: number, { from, to }: Period): number {
  const days = Math.min(daysUntil(dayString(to), from) + 1, MAX_COUNTED_DAYS);
  // In ten days from a Wednesday, the first Monday is 5 days in, which gives ceil(5 / 7) = 1,
  // while Wednesday itself gives ceil(10 / 7) = 2. A weekday that lies beyond a short period ends
  // at 0.
  const daysToFirst = (weekday - weekdayOf(from) + 7) % 7;
  return Math.max(0, Math.ceil((days - daysToFirst) / 7));
}

function salesByTime(groups: readonly BillGroup[], period: Period) {
  // Cells are numbered by hour of the week: Tuesday at 14:00 is 1 × 24 + 14 = 38. An hour without
  // sales yields an empty list, so its totals are 0.
  const cells = new Tally((_hourOfWeek: number): BillGroup[] => []);
  for (const group of groups) cells.of(weekdayOf(group.at) * 24 + hourOf(group.at)).push(group);
  const cell = (day: number, hour: number) => cells.of(day * 24 + hour);
  return {
    weekdays: DAY_LABELS.map((label, day) => {
      const totals = totalsOf(HOURS.flatMap((hour) => cell(day, hour)));
      // The average is per occurrence of the weekday, including those without a sale, so closed
      // days pull it down.
      return {
        day,
        label,
        ...totals,
        avgRevenue: r2(ratio(totals.revenue, occurrences(day, period))),
      };
    }),
    hours: HOURS.map((hour) => ({
      hour,
      label: hourName(hour),
      ...totalsOf(DAY_LABELS.flatMap((_, day) => cell(day, hour))),
    })),
    heat: DAY_LABELS.map((_, day) => HOURS.map((hour) => totalsOf(cell(day, hour)).revenue)),
  };
}

/** The best two hours in a row, which may wrap past midnight. */
function peakWindow(hours: InsightsReport['hours'], revenue: number) {
  // From 23 the next hour is 0, so late trade on both sides of midnight can win. `to` is where the
  // window ends: 23 gives 1.
  const takings = (start: number) =>
    r2(sumOf([start, (start + 1) % 24], (hour) => hours[hour]?.revenue ?? 0));
  const from = largest(HOURS, takings) ?? 0;
  if (!(takings(from) > 0)) return null;
  return { from, to: (from + 2) % 24, share: shareOf(takings(from), revenue) };
}

export function insights(range: ReportRange, now: number): InsightsReport {
  const bounds = rangeBounds(range, now);
  const groups = billGroups(bounds);
  // For `all`, the averages count days from the first sale, not from the start of the range.
  // Without any sale it begins at 0.
  const period = { ...bounds, from: range === 'all' ? (groups[0]?.at ?? 0) : bounds.from };
  const { bills, revenue } = totalsOf(groups);
  const { membersTopProduct, walkInsTopProduct, ...items } = itemSales(period);
  const times = salesByTime(groups, period);

  // `isMember` is compared as the 1 or 0 that the query returns; a boolean would match no group.
  function segment(isMember: number, people: number, topProduct: string | null): CustomerSegment {
    const totals = totalsOf(groups.filter((group) => group.isMember === isMember));
    const avgTicket = r2(ratio(totals.revenue, totals.bills));
    return { ...totals, avgTicket, share: shareOf(totals.revenue, revenue), people, topProduct };
  }

  // Weekdays that did not occur in the period are left out, or the tips would name one of them as
  // the quietest day.
  const daysInPeriod = times.weekdays.filter(({ day }) => occurrences(day, period) > 0);
  const bestDay = largest(daysInPeriod, ({ avgRevenue }) => avgRevenue);
  const report = {
    activity: latestSoldLines(period),
    range,
    ...period,
    bills,
    revenue,
    ...items,
    customers: {
      members: segment(1, countMembers(period), membersTopProduct),
      walkIns: segment(0, 0, walkInsTopProduct),
      topMembers: topMembers(period),
    },
    ...times,
    peak: {
      day: bestDay && bestDay.avgRevenue > 0 ? bestDay.label : null,
      window: peakWindow(times.hours, revenue),
    },
  };
  return { ...report, tips: insightTips(report, daysInPeriod) };
}
