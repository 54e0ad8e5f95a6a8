// The numbers on the navigation that come from the main process.

import { hasRole } from '@shared/roles';
import { useEffect } from 'react';
import { create } from 'zustand';
import { api } from '../../lib/api';
import { useApp } from '../../state/store';
import { seesBills } from './navigation';

export interface Counts {
  /** Bills to be paid later. */
  credit: number;
  /** Products low on stock or near their expiry. */
  stock: number;
}

const NONE: Counts = { credit: 0, stock: 0 };

export const useCounts = create<Counts>(() => NONE);

interface Count {
  name: keyof Counts;
  /** Off for who may not know. */
  on: boolean;
  ask: () => Promise<number>;
  every: number;
  /** A window event after which the number is asked again at once. */
  event?: keyof WindowEventMap;
}

function useCount({ name, on, ask, every, event }: Count) {
  useEffect(() => {
    if (!on) return;
    let open = true;
    const load = async () => {
      try {
        const count = await ask();
        if (open) useCounts.setState({ [name]: count });
      } catch {
        // The request client has told; the next round tries again.
      }
    };
    void load();
    const timer = setInterval(load, every);
    if (event) window.addEventListener(event, load);
    return () => {
      open = false;
      clearInterval(timer);
      if (event) window.removeEventListener(event, load);
      useCounts.setState({ [name]: 0 });
    };
  }, [name, on, ask, every, event]);
}

const countCredit = async () => (await api.orders.creditSummary()).count;

async function countStockAlerts(): Promise<number> {
  const { lowStock, expiring } = await api.catalog.alerts();
  return lowStock.length + expiring.length;
}

export function useBackgroundCounts() {
  const role = useApp((app) => app.user?.role);
  useCount({
    name: 'credit',
    on: role !== undefined && seesBills(role),
    ask: countCredit,
    every: 30_000,
    event: 'credit:changed',
  });
  useCount({
    name: 'stock',
    on: hasRole(role, 'manager'),
    ask: countStockAlerts,
    every: 5 * 60_000,
  });
}
