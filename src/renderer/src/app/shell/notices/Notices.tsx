// Runs the shell's background polls, which raise toasts, sound the alert and feed the badges.
import { isWorker } from '@shared/housekeeping';
import { hasKitchen } from '@shared/kitchen';
import { hasRole, type Role } from '@shared/roles';
import { Fragment, useEffect, useState } from 'react';
import { useMatch } from 'react-router';
import { onKitchenQueue, useKitchenQueue } from '../../../features/kitchen/queue';
import { api, call } from '../../../lib/api';
import { playAlert } from '../../../lib/sound';
import { useApp, useLoad } from '../../../state';
import { useCounts } from '../counts';
import { housekeepingNotice } from './housekeeping';
import { hearsKitchen, watchKitchen } from './kitchen';
import { showNotices } from './notice';
import { watchStock } from './stock';

const HOUSEKEEPING_POLL_MS = 5000;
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
      {businessType === 'hotel' && isWorker(role) && <HousekeepingNotices />}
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

function HousekeepingNotices() {
  const { data: unread } = useLoad(() => call('housekeeping:notifications'), [], {
    pollMs: HOUSEKEEPING_POLL_MS,
  });
  useEffect(() => {
    const notice = unread && housekeepingNotice(unread);
    if (!notice) return;
    showNotices([notice]);
    const mark = ({ id, version }: { id: string; version: number }) => ({ id, version });
    call('housekeeping:readNotifications', {
      tasks: unread.tasks.map(mark),
      properties: unread.properties.map(mark),
    })
      // The request client shows the error, and the next poll announces the updates again.
      .catch(() => {});
  }, [unread]);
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
