// The signed-in part of the app: the shell and the current page.
import { Pages } from './Pages';
import { AppShell } from './shell/AppShell';

export function Workplace() {
  return (
    <AppShell>
      <Pages />
    </AppShell>
  );
}
