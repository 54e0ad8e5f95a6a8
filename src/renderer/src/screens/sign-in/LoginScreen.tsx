// The staff sign-in screen, shown whenever a business is open and nobody is signed in.
import { motion } from 'motion/react';
import { time } from '../../lib/format';
import { useApp, useNow } from '../../state';
import { Button, cx, Spinner } from '../../ui';
import { BranchChooserView } from './BranchChooserView';
import { PasswordPanel } from './PasswordPanel';
import { PinPanel } from './PinPanel';
import { SignInPage } from './SignInPage';
import { StaffPicker } from './StaffPicker';
import { type StaffSignIn, useStaffSignIn } from './staff-sign-in';

export function LoginScreen() {
  const signIn = useStaffSignIn();
  const settings = useApp((app) => app.settings);
  const clock = time(useNow(30_000));
  if (signIn.isChoosingBranch) return <BranchChooserView signIn={signIn} />;

  const store = settings?.storeName || 'your terminal';
  const branchName = signIn.branches.length > 1 ? signIn.branch?.name : settings?.branchName;
  const subtitle = [branchName, settings?.terminalName, clock].filter(Boolean).join(' · ');
  return (
    <SignInPage title={store} subtitle={subtitle}>
      <div className="m-auto flex w-full max-w-[322px] flex-col gap-3 py-3 xl:gap-4 xl:py-6">
        <header>
          <p className="text-sm text-muted">Sign in to open the till</p>
          <h1 className="mt-0.5 line-clamp-2 text-2xl leading-tight font-bold tracking-tight break-words">
            {signIn.mode === 'picker' ? 'Who is on shift?' : `Welcome to ${store}`}
          </h1>
        </header>
        {signIn.branches.length > 1 && (
          <div className="flex items-center justify-between gap-3">
            <span className="truncate font-semibold">{signIn.branch?.name}</span>
            <Button size="sm" onClick={signIn.changeBranch}>
              Change branch
            </Button>
          </div>
        )}
        <motion.div
          key={signIn.mode}
          initial={{ opacity: 0, y: 10 }}
          animate={{ opacity: 1, y: 0 }}
          transition={{ duration: 0.18 }}
        >
          {signIn.mode === 'picker' && <StaffPicker signIn={signIn} />}
          {signIn.mode === 'pin' && <PinPanel key={signIn.user?.id} signIn={signIn} />}
          {signIn.mode === 'password' && <PasswordPanel signIn={signIn} />}
        </motion.div>
        <SignInLinks signIn={signIn} />
      </div>
    </SignInPage>
  );
}

const LINK = 'control reach rounded-md text-xs font-semibold text-muted hover:text-ink';

function SignInLinks({ signIn }: { signIn: StaffSignIn }) {
  const { mode, switchMode } = signIn;
  return (
    <footer className="flex flex-col items-center gap-2.5 text-center text-xs text-muted">
      {mode !== 'picker' && (
        <p>
          {mode === 'pin' ? 'Locked out of the pad?' : 'Back to the quick sign-in?'}{' '}
          <button
            type="button"
            className="control reach rounded-md font-semibold text-brand-ink"
            onClick={() => switchMode(mode === 'pin' ? 'password' : 'pin')}
          >
            {mode === 'pin' ? 'Use email and password' : 'Use the PIN pad'}
          </button>
        </p>
      )}
      <button type="button" className={LINK} onClick={signIn.chooseBusiness}>
        Choose another business
      </button>
      <button
        type="button"
        className={cx(LINK, 'flex items-center gap-1.5')}
        disabled={signIn.isSigningOut}
        onClick={signIn.ownerSignIn}
      >
        {signIn.isSigningOut && <Spinner size={12} />}
        Owner sign-in with Google or email
      </button>
      <p className="mt-1 text-2xs leading-normal text-balance">
        Five wrong PINs lock an account for five minutes. Every sign-in, override and void is
        written to the <b className="text-ink">audit log</b>.
      </p>
    </footer>
  );
}
