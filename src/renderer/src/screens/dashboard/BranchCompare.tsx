// The owner's branches side by side, best first, with why each one leads or trails.
import type { BranchComparison, BranchStanding } from '@shared/routes/insights';
import { pct } from '@shared/words';
import { money, num } from '../../lib/format';
import {
  Badge,
  Card,
  CardGrid,
  cx,
  EmptyState,
  Icon,
  type IconName,
  Loaded,
  type LoadState,
  Meter,
  SettingsCard,
  Skeleton,
  Stat,
  Subsection,
} from '../../ui';

const STATUS = {
  leading: { badge: 'Best performing', tone: 'brand', reasons: 'Watch out for' },
  behind: { badge: null, tone: 'warn', reasons: 'Why it is behind' },
  'no-sales': { badge: 'No sales', tone: 'muted', reasons: 'Why there are no sales' },
} as const;

export function BranchCompare({ load }: { load: LoadState<BranchComparison> }) {
  return (
    <Loaded
      load={load}
      placeholder={
        <CardGrid>
          <Skeleton className="h-96" />
          <Skeleton className="h-96" />
        </CardGrid>
      }
      isEmpty={({ branches }) => branches.length === 0}
      empty={
        <EmptyState
          icon="store"
          title="No branches to compare"
          detail="Add a branch in Branch to compare them here."
        />
      }
    >
      {({ total, summary, branches }) =>
        total <= 0 ? (
          <EmptyState
            icon="store"
            title="No sales at any branch in this period"
            detail="Choose a longer period, or come back once the branches have sold something."
          />
        ) : (
          <>
            <Card>
              <p className="text-lg font-bold">{summary}</p>
              <p className="text-muted">
                All branches together made {money(total)}. The reasons below compare each branch
                with the best performing one.
              </p>
            </Card>
            <CardGrid>
              {branches.map((branch) => (
                <BranchCard key={branch.id} branch={branch} />
              ))}
            </CardGrid>
          </>
        )
      }
    </Loaded>
  );
}

function BranchCard({ branch }: { branch: BranchStanding }) {
  const { change, share } = branch;
  const status = STATUS[branch.status];
  return (
    <SettingsCard
      icon="store"
      title={branch.name}
      aside={<Badge tone={status.tone}>{status.badge ?? `Rank ${branch.rank}`}</Badge>}
      description={
        <>
          <b className="text-ink">{money(branch.revenue)}</b> · {pct(share)} of sales{' '}
          {change !== null && (
            <span
              className={cx(
                'ml-1 font-semibold whitespace-nowrap',
                change >= 0 ? 'text-brand-ink' : 'text-danger',
              )}
            >
              {change >= 0 ? '▲' : '▼'} {pct(Math.abs(change))} on last period
            </span>
          )}
        </>
      }
    >
      <Meter fraction={Math.max(0.02, share)} />
      <div className="grid grid-cols-2 gap-2 xl:grid-cols-3">
        <Stat inset label="Bills" value={num(branch.bills)} />
        <Stat inset label="Average sale" value={money(branch.avgTicket)} />
        <Stat inset label="Items per bill" value={branch.itemsPerBill.toFixed(1)} />
        <Stat inset label="Members' share" value={pct(branch.memberShare)} />
        <Stat inset label="Busiest time" value={branch.busiest ?? '—'} />
        <Stat inset label="Best seller" value={branch.topItem ?? '—'} />
      </div>
      <Sentences
        title="Why it leads"
        icon="check"
        color="text-brand-ink"
        sentences={branch.strengths}
      />
      <Sentences
        title={status.reasons}
        icon="warning"
        color="text-warn"
        sentences={branch.reasons}
      />
      <Sentences
        title="How to increase sales"
        icon="sparkle"
        color="text-brand-ink"
        sentences={branch.tips}
      />
    </SettingsCard>
  );
}

function Sentences(props: { title: string; icon: IconName; color: string; sentences: string[] }) {
  const { title, icon, color, sentences } = props;
  if (sentences.length === 0) return null;
  return (
    <Subsection
      title={
        <>
          <Icon name={icon} size={15} className={color} /> {title}
        </>
      }
    >
      <ul className="grid list-disc gap-1.5 pl-6 marker:text-muted">
        {sentences.map((sentence) => (
          <li key={sentence}>{sentence}</li>
        ))}
      </ul>
    </Subsection>
  );
}
