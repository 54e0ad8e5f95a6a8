// The insight card that sets members against walk-in customers.

import type { CustomerSegment, InsightsReport } from '@shared/routes/insights';
import { plural } from '@shared/words';
import { compactMoney, joinFacts, money, num } from '../../../lib/format';
import { cx, Icon, type IconName, Meter, SettingsCard, Stat, Subsection } from '../../../ui';
import { Rank } from './Rank';

/**
 * Shared by the two segment cards and the list of top members so that the three boxes match. The
 * border colour is left out because each box adds its own.
 */
const BOX = 'rounded-card border p-4';

/**
 * Lays out both segments and the top members as three boxes. Between the `md` and `xl` widths the
 * grid has two columns, so the third box spans both and leaves no gap beside it.
 */
export function Customers({ report }: { report: InsightsReport }) {
  const { members, walkIns, topMembers } = report.customers;
  // Copies each member with its place, counted from 0, and leaves the report's own rows unchanged.
  // The place serves as the row key, so two members with the same name do not clash, and it also
  // gives `Rank` its number.
  const ranking = topMembers.map((member, index) => ({ ...member, index }));
  return (
    <SettingsCard
      icon="users"
      title="Members and walk-in customers"
      description="A sale counts as a member's when a member is added to the ticket or pays on their member tab"
    >
      <div className="grid grid-cols-1 gap-3 md:grid-cols-2 xl:grid-cols-3">
        <SegmentCard title="Members" icon="star" seg={members} isHighlighted />
        <SegmentCard title="Walk-in customers" icon="user" seg={walkIns} />
        <Subsection title="Top members" className={cx(BOX, 'border-line md:max-xl:col-span-2')}>
          {ranking.length === 0 && (
            <p className="text-muted">
              No member sales yet. On the ticket, tap <b>Member</b> to add one.
            </p>
          )}
          {ranking.map(({ index, name, bills, revenue }) => (
            <p key={index} className="flex items-center gap-2.5">
              <Rank index={index} />
              <span className="flex-1 truncate font-semibold">{name}</span>
              <span className="text-xs text-muted">{num(bills)} bills</span>
              <b className="min-w-16 text-right">{compactMoney(revenue)}</b>
            </p>
          ))}
        </Subsection>
      </div>
    </SettingsCard>
  );
}

/**
 * Draws one side of the comparison; both sides use it, so a change here keeps them alike. The
 * share is a percentage, not a fraction: 62 is printed as "62%" and divided by 100 to fill 0.62 of
 * the meter. The last line gives the number of members only above 0, and says "No purchases yet"
 * when there is no top product.
 */
function SegmentCard(props: {
  title: string;
  icon: IconName;
  seg: CustomerSegment;
  /**
   * Changes the border and background only. Left out, the card gets the plain border.
   */
  isHighlighted?: boolean;
}) {
  const { bills, revenue, avgTicket, share, people, topProduct } = props.seg;
  return (
    <div
      className={cx(
        BOX,
        'flex flex-col justify-between gap-3',
        props.isHighlighted ? 'border-brand/40 bg-brand-soft/40' : 'border-line',
      )}
    >
      <div className="flex items-center gap-2">
        <Icon name={props.icon} size={17} className="text-brand-ink" />
        <h3 className="flex-1 font-bold">{props.title}</h3>
        <b className="text-2xl tracking-tight">{share}%</b>
      </div>
      <Meter fraction={share / 100} label="of sales" />
      <div className="grid grid-cols-3 gap-2">
        <Stat inset label="Bills" value={num(bills)} />
        <Stat inset label="Sales" value={compactMoney(revenue)} />
        <Stat inset label="Per bill" value={money(avgTicket)} />
      </div>
      <p className="truncate text-xs text-muted">
        {joinFacts(
          people > 0 && plural(people, 'member'),
          topProduct ? `Buys most: ${topProduct}` : 'No purchases yet',
        )}
      </p>
    </div>
  );
}
