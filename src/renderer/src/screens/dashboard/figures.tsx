// What the dashboard's panels share: their props, and the badge for a change in revenue.
import type { DashboardReport } from '@shared/routes/reports';
import { Badge } from '../../ui';

export interface Figures {
  /** Undefined until loaded for the chosen period and branch. */
  stats: DashboardReport | undefined;
  loading: boolean;
}

export function DeltaBadge({ percent = 0, decimals }: { percent?: number; decimals: number }) {
  if (percent === 0) return null;
  return (
    <Badge tone={percent > 0 ? 'brand' : 'danger'} title="Change on the previous period">
      {percent > 0 ? '▲' : '▼'} {Math.abs(percent).toFixed(decimals)}%
    </Badge>
  );
}
