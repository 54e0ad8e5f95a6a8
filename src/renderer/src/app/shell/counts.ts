// The navigation's badge counts that come from the main process.

import { hasRole } from '@shared/roles';
import { useEffect } from 'react';
import { create } from 'zustand';
import { api } from '../../lib/api';
import { useApp } from '../../state/store';
import { useLoad } from '../../state/use-load';
import { canSeeBills } from './navigation';

export interface Counts {
  /** Bills to be paid later. */
  credit: number;
  /** Products low on stock or near their expiry. */
  stock: number;
}

export const useCounts = create<Counts>(() => ({ credit: 0, stock: 0 }));

/** Polls the counts that the user's role may see. The shell calls this once. */
export function useBackgroundCounts() {
  const role = useApp((app) => app.user?.role);
  const bills = useLoad(api.orders.creditSummary, [], {
    enabled: role !== undefined && canSeeBills(role),
    pollMs: 30_000,
  });
  const alerts = useLoad(api.catalog.alerts, [], {
    enabled: hasRole(role, 'manager'),
    pollMs: 5 * 60_000,
  });

  useEffect(() => {
    window.addEventListener('credit:changed', bills.refresh);
    return () => window.removeEventListener('credit:changed', bills.refresh);
  }, [bills.refresh]);

  const credit = bills.data?.count ?? 0;
  const stock = alerts.data ? alerts.data.lowStock.length + alerts.data.expiring.length : 0;
  useEffect(() => useCounts.setState({ credit, stock }), [credit, stock]);
}
