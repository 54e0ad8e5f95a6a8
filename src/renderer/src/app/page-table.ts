// Every page of the window: its address and its component. The rail's entries say who may open it.
import { matchPath } from 'react-router';
import { lazyView, type View } from '../ui';
import { Register } from './Register';

export interface PageEntry {
  path: string;
  view: View;
  /** Only for a business with tables, rooms or bays. */
  floorOnly?: true;
}

export const PAGES: readonly PageEntry[] = [
  {
    path: '/sell',
    view: Register,
  },
  {
    path: '/floor',
    view: lazyView(() => import('../screens/floor'), 'FloorPlan'),
    floorOnly: true,
  },
  {
    path: '/dashboard',
    view: lazyView(() => import('../screens/dashboard'), 'Dashboard'),
  },
  {
    path: '/orders',
    view: lazyView(() => import('../screens/receipts'), 'OrdersPage'),
  },
  {
    path: '/pending',
    view: lazyView(() => import('../screens/pay-later'), 'PendingPayments'),
  },
  {
    path: '/inventory',
    view: lazyView(() => import('../screens/inventory'), 'InventoryPage'),
  },
  {
    path: '/inventory/import',
    view: lazyView(() => import('../screens/inventory'), 'ImportPage'),
  },
  {
    path: '/dealers',
    view: lazyView(() => import('../screens/dealers'), 'DealerPage'),
  },
  {
    path: '/sale',
    view: lazyView(() => import('../screens/offers'), 'SalePage'),
  },
  {
    path: '/vision',
    view: lazyView(() => import('../screens/vision'), 'VisionStudio'),
  },
  {
    path: '/housekeeping',
    view: lazyView(() => import('../screens/housekeeping'), 'HousekeepingPage'),
  },
  {
    path: '/shared',
    view: lazyView(() => import('../screens/shared-activity'), 'SharedActivityPage'),
  },
  {
    path: '/kitchen',
    view: lazyView(() => import('../screens/kitchen'), 'KitchenPage'),
  },
  {
    path: '/branches',
    view: lazyView(() => import('../screens/branches'), 'BranchesPage'),
  },
  {
    path: '/whatsapp-sender',
    view: lazyView(() => import('../screens/whatsapp'), 'WhatsAppSenderPage'),
  },
  {
    path: '/clinic',
    view: lazyView(() => import('../screens/clinic'), 'ReceptionPage'),
  },
  {
    path: '/clinic/doctor',
    view: lazyView(() => import('../screens/clinic'), 'DoctorPage'),
  },
  {
    path: '/clinic/ward',
    view: lazyView(() => import('../screens/clinic'), 'WardPage'),
  },
  {
    path: '/staff',
    view: lazyView(() => import('../screens/staff'), 'StaffPage'),
  },
  {
    path: '/reports',
    view: lazyView(() => import('../screens/reports'), 'ReportsPage'),
  },
  {
    path: '/settings/*',
    view: lazyView(() => import('../screens/settings'), 'SettingsPage'),
  },
];

export function preloadPage(address: string): void {
  PAGES.find(({ path }) => matchPath(path, address))?.view.preload?.();
}
