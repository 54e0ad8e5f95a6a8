// The staff sign-in screen, shown whenever a business is open and nobody is signed in.
import { joinFacts, time } from '../../lib/format';
import { useApp, useNow } from '../../state';
import { Button, Spinner } from '../../ui';
import { BranchChooserView } from './BranchChooserView';
import { LinkButton, LinkRow } from './links';
import { PasswordPanel } from './PasswordPanel';
import { PinPanel } from './PinPanel';
import { SignInPage } from './SignInPage';
import { StaffPicker } from './StaffPicker';
import { type StaffSignIn, useStaffSignIn } from './staff-sign-in';

/**
 * Holds the sign-in state for the whole screen and passes the same object to whichever panel is
 * showing. Choosing a branch takes over the entire page; otherwise signIn.mode selects the staff
 * picker, PIN pad or password form inside the common layout. Panels report back through the
 * methods of signIn, and the resulting change of mode or branch makes this component render the
 * next step.
 */
export function LoginScreen() {
  // Kept above the panels, so that the selected user and branch outlive a change of mode.
  const signIn = useStaffSignIn();
  const settings = useApp((app) => app.settings);
  const clock = time(useNow(30_000));
  // Must stay below the hooks, or their number would differ between renders.
  if (signIn.isChoosingBranch) return <BranchChooserView signIn={signIn} />;

  // An empty store name also falls back here, which ?? would let through.
  const store = settings?.storeName || 'your terminal';
  // With two or more branches the name follows the selected one. With one or none it comes from
  // the settings.
  const branchName = signIn.branches.length > 1 ? signIn.branch?.name : settings?.branchName;
  const subtitle = joinFacts(branchName, settings?.terminalName, clock);
  // The mode is the key of the panel's wrapper, so a switch mounts a new panel, replays the
  // entrance animation and drops what was typed into the old panel's own state. The PIN pad is
  // also keyed by user, because it reads the remembered PIN length just once, on mounting.
  return (
    <SignInPage title={store} subtitle={subtitle}>
      <div className="m-auto flex w-full max-w-[322px] flex-col gap-3 py-2 xl:gap-4 xl:py-6 low:gap-2! low:py-2!">
        <header>
          <p className="text-sm text-muted">Sign in to open the till</p>
          <h1 className="mt-0.5 line-clamp-2 text-2xl leading-tight font-bold tracking-tight break-words lg:low:line-clamp-1 low:text-xl">
            {signIn.mode === 'picker' ? 'Who is on shift?' : `Welcome to ${store}`}
          </h1>
        </header>
        {/* The chosen branch may have been deleted meanwhile. */}
        {(signIn.branches.length > 1 || !signIn.branch) && (
          <div className="flex items-center justify-between gap-3">
            <span className="truncate font-semibold">{signIn.branch?.name}</span>
            <Button size="sm" disabled={signIn.busy} onClick={signIn.changeBranch}>
              Change branch
            </Button>
          </div>
        )}
        <div key={signIn.mode} className="rise [animation-duration:0.18s] [--rise:10px]">
          {signIn.mode === 'picker' && <StaffPicker signIn={signIn} />}
          {signIn.mode === 'pin' && <PinPanel key={signIn.user?.id} signIn={signIn} />}
          {signIn.mode === 'password' && <PasswordPanel signIn={signIn} />}
        </div>
        <Footer signIn={signIn} />
      </div>
    </SignInPage>
  );
}

/**
 * Both links leave the staff sign-in, so they are blocked while an attempt is running. The owner
 * link is also blocked during its own sign-out, which prevents a second click from starting
 * another.
 */
function Footer({ signIn }: { signIn: StaffSignIn }) {
  return (
    <footer className="-mt-2 flex flex-col gap-1 xl:-mt-3 low:-mt-2!">
      <LinkRow>
        <LinkButton disabled={signIn.busy} onClick={signIn.chooseBusiness}>
          Choose another business
        </LinkButton>
        <LinkButton disabled={signIn.busy || signIn.isSigningOut} onClick={signIn.ownerSignIn}>
          {signIn.isSigningOut && <Spinner size={12} />}
          Owner sign-in with Google or email
        </LinkButton>
      </LinkRow>
      <p className="text-center text-2xs leading-normal text-balance text-muted">
        Five wrong PINs lock an account for five minutes. Every sign-in, override and void is
        written to the <b className="text-ink">audit log</b>.
      </p>
    </footer>
  );
}
