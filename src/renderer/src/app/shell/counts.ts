// The navigation's badge counts that come from the main process.

import { useEffect } from 'react';
import { create } from 'zustand';
import { api } from '../../lib/api';
import { useApp } from '../../state/store';
import { useLoad } from '../../state/use-load';
import { canSeeBills } from './navigation';

export interface Counts {
  /** Bills to be paid later. */
  credit: number;
  /** Kitchen tickets that wait for this user. */
  kitchen: number;
  /** Products low on stock or near their expiry. */
  stock: number;
}

export const useCounts = create<Counts>(() => ({ credit: 0, kitchen: 0, stock: 0 }));

/** Polls the pay-later count, if the user may see it. `Notices` keeps the other counts. */
export function useBackgroundCounts() {
  const role = useApp((app) => app.user?.role);
  const bills = useLoad(api.orders.creditSummary, [], {
    enabled: role !== undefined && canSeeBills(role),
    pollMs: 30_000,
  });

  useEffect(() => {
    window.addEventListener('credit:changed', bills.refresh);
    return () => window.removeEventListener('credit:changed', bills.refresh);
  }, [bills.refresh]);

  const credit = bills.data?.count ?? 0;
  useEffect(() => useCounts.setState({ credit }), [credit]);
}
