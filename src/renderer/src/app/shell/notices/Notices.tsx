// Runs the shell's background polls, which raise toasts, sound the alert and feed the badges.
import { hasKitchen } from '@shared/kitchen';
import { hasRole, type Role } from '@shared/roles';
import { Fragment, useEffect, useState } from 'react';
import { useMatch } from 'react-router';
import { onKitchenQueue, useKitchenQueue } from '../../../features/kitchen/queue';
import { api } from '../../../lib/api';
import { playAlert } from '../../../lib/sound';
import { useApp, useLoad } from '../../../state';
import { useCounts } from '../counts';
import { hearsKitchen, watchKitchen } from './kitchen';
import { showNotices } from './notice';
import { watchStock } from './stock';

const STOCK_POLL_MS = 5 * 60_000;

export function Notices() {
  const user = useApp((app) => app.user);
  const businessType = useApp((app) => app.settings?.businessType);
  if (!user) return null;
  const { id, role } = user;
  return (
    <Fragment key={id}>
      {hasKitchen(businessType) && hearsKitchen(role) && (
        <KitchenNotices key={businessType} role={role} />
      )}
      {hasRole(role, 'manager') && <StockNotices />}
    </Fragment>
  );
}

function KitchenNotices({ role }: { role: Role }) {
  useEffect(() => {
    const compare = watchKitchen(role);
    const unsubscribe = onKitchenQueue((tickets) => {
      const { notices, alert, waiting } = compare(tickets, Date.now());
      showNotices(notices);
      if (alert) playAlert(alert === 'urgent', useApp.getState().settings?.notificationSound);
      useCounts.setState({ kitchen: waiting });
    });
    return () => {
      unsubscribe();
      useCounts.setState({ kitchen: 0 });
    };
  }, [role]);
  // The kitchen page polls while it is open.
  useKitchenQueue(useMatch('/kitchen') === null);
  return null;
}

function StockNotices() {
  const [compare] = useState(watchStock);
  const { data: alerts } = useLoad(api.catalog.alerts, [], { pollMs: STOCK_POLL_MS });
  useEffect(() => {
    if (!alerts) return;
    showNotices(compare(alerts));
    useCounts.setState({ stock: alerts.lowStock.length + alerts.expiring.length });
    return () => useCounts.setState({ stock: 0 });
  }, [alerts, compare]);
  return null;
}
