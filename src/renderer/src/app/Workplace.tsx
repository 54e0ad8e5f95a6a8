// Everything behind the sign-in: the frame with its navigation, and the pages in it.
import { Pages } from './Pages';
import { AppShell } from './shell/AppShell';

export function Workplace() {
  return (
    <AppShell>
      <Pages />
    </AppShell>
  );
}
