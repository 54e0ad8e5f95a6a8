// The branch screen: one picture card for each branch of the open business.
import { useEffect, useState } from 'react';
import { useApp } from '../../state';
import { accentOf } from './accents';
import { ChooserPage, ChooserTitle, PictureCard } from './chooser';
import type { StaffSignIn } from './staff-sign-in';

/**
 * Draws the branch choice as a grid of cards in the shared chooser layout and hands a click back
 * to the sign-in state it receives. Branches, pictures, error and busy flag come from signIn,
 * while the business type and logo come from the app settings, so the cards share one accent,
 * picture and logo and differ in name and id. While signIn is initialising, a timer holds the
 * layout back for 250 ms and an empty dark page takes its place.
 */
const SLOW_LOAD_MS = 250;

export function BranchChooserView({ signIn }: { signIn: StaffSignIn }) {
  const settings = useApp((app) => app.settings);
  const { branches, pictures, error, busy } = signIn;
  // Without settings, accentOf finds no entry for the type and falls back to the retail colour.
  const type = settings?.businessType ?? '';
  const [isSlow, setIsSlow] = useState(false);
  // Starts once per mount, because the dependency list is empty. Leaving the screen within 250 ms
  // cancels the timer.
  useEffect(() => {
    const timer = setTimeout(() => setIsSlow(true), SLOW_LOAD_MS);
    return () => clearTimeout(timer);
  }, []);
  // Most shops have one branch and skip this screen, so laying it out would only delay them.
  if (signIn.isInitialising && !isSlow) return <main data-theme="dark" className="h-full bg-bg" />;
  // The early return sits below the hooks, since React needs the same hooks to run on each render.
  return (
    <ChooserPage
      nav={{
        onBack: signIn.chooseBusiness,
        backLabel: 'Choose business',
        onSignOut: signIn.ownerSignIn,
        signingOut: signIn.isSigningOut,
      }}
      background={pictures.business.background}
      label="Your branches"
      loading={branches.length > 0 || error ? null : 'Loading branches…'}
      delayed={signIn.isInitialising}
      intro={
        <>
          <ChooserTitle first="Select your" second="branch" />
          <p className="leading-relaxed text-muted">
            Choose your branch, then select a staff profile and enter your PIN.
          </p>
        </>
      }
      error={
        error && (
          <p
            role="alert"
            className="rounded-card border border-danger/40 bg-danger-soft p-4 font-medium break-words"
          >
            {error}
          </p>
        )
      }
    >
      {branches.map(({ id, name }) => (
        <PictureCard
          key={id}
          name={name}
          detail="Branch"
          accent={accentOf(type)}
          picture={pictures.business[type] || pictures.branch}
          logo={settings?.logoPath}
          icon="store"
          action={busy ? 'Opening…' : 'Open this branch'}
          disabled={busy}
          opening={busy}
          onOpen={() => void signIn.chooseBranch(id)}
        />
      ))}
    </ChooserPage>
  );
}
