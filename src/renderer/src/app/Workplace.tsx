// The signed-in part of the app: the shell and the current page.
import { useEffect } from 'react';
import { HashRouter } from 'react-router';
import { recoverTickets } from '../features/cart/lock';
import { UnsettledPayments } from '../features/payment';
import { useApp } from '../state';
import { Pages } from './Pages';
import { AppShell } from './shell/AppShell';

export function Workplace() {
  const userId = useApp((app) => app.user?.id);
  useEffect(() => {
    if (userId) void recoverTickets(userId);
  }, [userId]);
  return (
    // A router that outlived the session would first show the previous user's page. A transition would
    // leave the old page open to the next quick tap.
    <HashRouter useTransitions={false}>
      <AppShell>
        <Pages />
        <UnsettledPayments />
      </AppShell>
    </HashRouter>
  );
}
