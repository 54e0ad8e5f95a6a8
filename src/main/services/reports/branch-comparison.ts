// Ranks branches by takings and explains why each one leads or trails.
import { sumOf } from '@shared/numbers';
import type { BranchComparison, BranchStanding } from '@shared/routes/insights';
import { pct, plural } from '@shared/words';
import { clockHour } from './periods';
import { largest, ratio } from './sums';

export interface BranchFigures {
  id: string;
  name: string;
  revenue: number;
  prevRevenue: number;
  bills: number;
  items: number;
  discount: number;
  memberRevenue: number;
  /** Numbers of bills, not amounts. */
  refunds: number;
  voids: number;
  /** Takings for each of the 24 hours. */
  hourly: number[];
  topItems: { name: string; revenue: number }[];
}

type Money = (amount: number) => string;
type Finding = [applies: boolean, reason: string, tip: string];
type Verdict = Pick<BranchStanding, 'status' | 'strengths' | 'reasons' | 'tips'>;
type Branch = ReturnType<typeof withRates>;

const LATE_FROM_HOUR = 15;

const withRates = (branch: BranchFigures) => ({
  ...branch,
  change: branch.prevRevenue ? (branch.revenue - branch.prevRevenue) / branch.prevRevenue : null,
  avgTicket: ratio(branch.revenue, branch.bills),
  itemsPerBill: ratio(branch.items, branch.bills),
  memberShare: ratio(branch.memberRevenue, branch.revenue),
  refundRate: ratio(branch.refunds, branch.bills),
  discountRate: ratio(branch.discount, branch.revenue + branch.discount),
  lateShare: ratio(
    sumOf(branch.hourly.slice(LATE_FROM_HOUR), Number),
    sumOf(branch.hourly, Number),
  ),
});

/** The best two hours in a row, not wrapping past midnight. */
function busiestWindow(hourly: readonly number[]): string | null {
  const takings = (start: number) => sumOf(hourly.slice(start, start + 2), Number);
  const start = largest(Array(23).keys(), takings) ?? 0;
  return takings(start) > 0 ? `${clockHour(start)}–${clockHour(start + 2)}` : null;
}

function strengthsOf(leader: Branch, others: readonly Branch[], money: Money): string[] {
  const otherBills = sumOf(others, ({ bills }) => bills) / others.length;
  const otherTicket = sumOf(others, ({ avgTicket }) => avgTicket) / others.length;
  const [best] = leader.topItems;
  return [
    leader.bills > 1.15 * otherBills &&
      `More customers: ${leader.bills} bills, against ${Math.round(otherBills)} on average at the other branches.`,
    leader.avgTicket > 1.1 * otherTicket &&
      `Higher spend per visit: ${money(leader.avgTicket)}, against ${money(otherTicket)} elsewhere.`,
    best &&
      `${best.name} is its best seller, at ${pct(best.revenue / leader.revenue)} of its sales.`,
  ].filter((strength) => typeof strength === 'string');
}

function gapsToLeader(branch: Branch, leader: Branch, money: Money): Finding[] {
  const { name } = branch;
  const best = leader.topItems[0]?.name;
  const bestShare = ({ topItems, revenue }: Branch) =>
    ratio(topItems.find((item) => item.name === best)?.revenue ?? 0, revenue);
  return [
    [
      branch.bills < 0.8 * leader.bills,
      `Fewer customers: ${branch.bills} bills, against ${leader.bills} at ${leader.name}.`,
      `Bring in more customers: run an offer in Sale for quiet times, send members a WhatsApp invite to come back, and keep the Google listing for ${name} up to date.`,
    ],
    [
      branch.avgTicket < 0.85 * leader.avgTicket,
      `Customers spend less per visit: ${money(branch.avgTicket)}, against ${money(leader.avgTicket)} at ${leader.name}.`,
      'Raise the average sale: suggest an upgrade or add-on at the counter, and set up a combo in Sale.',
    ],
    [
      branch.itemsPerBill < 0.85 * leader.itemsPerBill,
      `Fewer items per bill: ${branch.itemsPerBill.toFixed(1)}, against ${leader.itemsPerBill.toFixed(1)} at ${leader.name}.`,
      'Offer a second item at a small discount, as a bundle in Sale.',
    ],
    [
      bestShare(leader) >= 0.1 && bestShare(branch) < 0.5 * bestShare(leader),
      `${best} makes ${pct(bestShare(leader))} of ${leader.name}'s sales but only ${pct(bestShare(branch))} here.`,
      `Promote ${best} at ${name}: put it first on the register and mention it to every customer.`,
    ],
    [
      leader.lateShare >= 0.25 && branch.lateShare < 0.5 * leader.lateShare,
      `Little trade after 3 pm: ${pct(branch.lateShare)} of sales, against ${pct(leader.lateShare)} at ${leader.name}.`,
      `Check opening hours and staffing at ${name} in the afternoon, and try an afternoon offer.`,
    ],
    [
      leader.memberShare >= 0.15 && branch.memberShare < 0.6 * leader.memberShare,
      `Fewer returning members: ${pct(branch.memberShare)} of sales, against ${pct(leader.memberShare)} at ${leader.name}.`,
      'Add customers as members at checkout, so they earn points and come back.',
    ],
  ];
}

function ownWeaknesses(branch: Branch): Finding[] {
  const { refunds, refundRate, discountRate, voids } = branch;
  const change = branch.change ?? 0;
  return [
    [
      change <= -0.1,
      `Sales are down ${pct(-change)} on the previous period.`,
      'Compare with the previous period in Reports to find the days that dropped, and check staffing on those days.',
    ],
    [
      refundRate > 0.05,
      `${plural(refunds, 'refunded bill')}: ${pct(refundRate)} of all bills.`,
      'Look at the refunded bills in Receipts for a pattern, such as one service or one staff member.',
    ],
    [
      discountRate > 0.1,
      `Discounts take ${pct(discountRate)} of sales.`,
      'Review discounts given at the till, and ask staff to use set offers instead of manual discounts.',
    ],
    [
      ratio(voids, branch.bills) > 0.1,
      `${plural(voids, 'voided ticket')}.`,
      'Check why tickets are voided, and train staff to park or edit a ticket instead.',
    ],
  ];
}

function applicable(findings: Finding[]): Pick<Verdict, 'reasons' | 'tips'> {
  const found = findings.filter(([applies]) => applies);
  return { reasons: found.map(([, reason]) => reason), tips: found.map(([, , tip]) => tip) };
}

const judgeWithoutSales = ({ name }: Branch): Verdict => ({
  status: 'no-sales',
  strengths: [],
  reasons: [`No sales were recorded at ${name} in this period.`],
  tips: [
    `Check that the tills at ${name} are signed in to this branch, so their sales are counted here.`,
    `Make sure staff working at ${name} are assigned to it in Staff.`,
  ],
});

/** `others` are the other branches with sales. */
function judgeLeader(leader: Branch, others: readonly Branch[], money: Money): Verdict {
  const { reasons, tips } = applicable(ownWeaknesses(leader));
  if (others.length === 0) return { status: 'leading', strengths: [], reasons, tips };
  const [best] = leader.topItems;
  const shareTip = best
    ? `Share what works here with the other branches, starting with how ${best.name} is offered.`
    : 'Share what works here with the other branches.';
  const strengths = strengthsOf(leader, others, money);
  return { status: 'leading', strengths, reasons, tips: [shareTip, ...tips] };
}

function judgeFollower(branch: Branch, leader: Branch, money: Money): Verdict {
  const findings = [...gapsToLeader(branch, leader, money), ...ownWeaknesses(branch)];
  findings.push([
    !findings.some(([applies]) => applies),
    `${branch.name} takes ${money(leader.revenue - branch.revenue)} less than ${leader.name}, with similar customers and spend per visit.`,
    `Look at the hours and the services ${leader.name} sells most, and match them at ${branch.name}.`,
  ]);
  return { status: 'behind', strengths: [], ...applicable(findings) };
}

export function compareBranches(figures: readonly BranchFigures[], money: Money): BranchComparison {
  const total = sumOf(figures, ({ revenue }) => revenue);
  const ranking = figures.map(withRates).sort((a, b) => b.revenue - a.revenue);
  const [leader, ...followers] = ranking.filter(({ revenue }) => revenue > 0);

  function judge(branch: Branch): Verdict {
    if (branch === leader) return judgeLeader(leader, followers, money);
    return leader && branch.revenue > 0
      ? judgeFollower(branch, leader, money)
      : judgeWithoutSales(branch);
  }

  function summarise(): string {
    if (!leader) return 'No sales were recorded at any branch in this period.';
    if (ranking.length === 1) return `${leader.name} made ${money(leader.revenue)} in this period.`;
    return `${leader.name} leads with ${money(leader.revenue)}, ${pct(leader.revenue / total)} of all sales.`;
  }

  const branches = ranking.map((branch, i) => ({
    id: branch.id,
    name: branch.name,
    rank: i + 1,
    revenue: branch.revenue,
    share: ratio(branch.revenue, total),
    change: branch.change,
    bills: branch.bills,
    avgTicket: branch.avgTicket,
    itemsPerBill: branch.itemsPerBill,
    memberShare: branch.memberShare,
    refundRate: branch.refundRate,
    discountRate: branch.discountRate,
    busiest: busiestWindow(branch.hourly),
    topItem: branch.topItems[0]?.name ?? null,
    ...judge(branch),
  }));
  return { total, summary: summarise(), branches };
}
