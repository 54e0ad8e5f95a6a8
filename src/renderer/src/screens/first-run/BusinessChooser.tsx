// Settles which of the owner's businesses this till runs.

import type { OwnerShop } from '@shared/routes/account';
import { useCallback, useEffect, useState } from 'react';
import { api } from '../../lib/api';
import { confirm, ownerSignedOut, setOwnerSignedOut, toast, useApp } from '../../state';
import { SignInPage } from '../sign-in';
import { AccountForm } from './AccountForm';
import { BusinessChooserView } from './BusinessChooserView';
import { Onboarding } from './Onboarding';
import { OwnerPinDialog } from './OwnerPinDialog';
import { startBusiness } from './start-business';

interface Listed {
  shops: OwnerShop[];
  /** false: the list came with this till's own key. */
  signedIn: boolean;
}

interface PinRequest {
  shop: OwnerShop;
  error: string | null;
}

/** Whether only the owner's sign-in leads on. A linked till whose line is down just tries again. */
async function needsOwner(): Promise<boolean> {
  const [status, link] = await Promise.all([api.account.status(), api.account.link()]);
  return !status.signedIn && !link.hasKey;
}

export function BusinessChooser() {
  const [needsAccount, setNeedsAccount] = useState(false);
  const [images, setImages] = useState<Partial<Record<string, string>>>({});
  const [list, setList] = useState<Listed | null>(null);
  const [working, setWorking] = useState<string | null>(null);
  const [error, setError] = useState<string | null>(null);
  const [pinFor, setPinFor] = useState<PinRequest | null>(null);
  const [isLinked, setIsLinked] = useState(false);

  const askOwner = useCallback(() => {
    setOwnerSignedOut(true);
    setList(null);
    setNeedsAccount(true);
  }, []);

  const load = useCallback(async () => {
    setError(null);
    if (ownerSignedOut()) {
      const status = await api.account.status().catch(() => null);
      if (!status?.signedIn) return askOwner();
    }
    try {
      const { shops, signedIn } = await api.account.businesses();
      setList({ shops, signedIn: signedIn !== false });
      setNeedsAccount(false);
    } catch (failure) {
      if (await needsOwner().catch(() => false)) return askOwner();
      setNeedsAccount(false);
      setError((failure as Error).message);
    }
  }, [askOwner]);

  useEffect(() => {
    void load();
    api.auth.branding('selection').then(
      ({ businessImages }) => setImages(businessImages ?? {}),
      // The cards do without pictures.
      () => {},
    );
    api.account.link().then(
      ({ hasKey }) => setIsLinked(hasKey),
      () => {},
    );
  }, [load]);

  async function open(shop: OwnerShop, ownerPin?: string): Promise<void> {
    setWorking(shop.id);
    setError(null);
    try {
      const answer = await api.account.chooseBusiness(shop.id, ownerPin);
      if (!answer.ok) {
        return setPinFor({ shop, error: ownerPin ? answer.error : null });
      }
      setPinFor(null);
      // Its failure has been announced; the till has ended every session by itself.
      await api.auth.logout().catch(() => {});
      await startBusiness(null);
    } catch (failure) {
      setPinFor(null);
      setError((failure as Error).message);
    } finally {
      setWorking(null);
    }
  }

  async function signOut(): Promise<void> {
    const sure =
      !hasOpenBusiness ||
      (await confirm({
        title: 'Sign the owner out of this till?',
        message:
          'Nobody can sell here until the owner has signed in again, and that needs the internet.',
        confirmLabel: 'Sign out',
        tone: 'danger',
      }));
    if (!sure) return;
    try {
      await api.account.signOut();
      askOwner();
    } catch (failure) {
      toast.error('Could not sign out.', (failure as Error).message);
    }
  }

  // Whoever came here from the staff sign-in goes back to it, also without a network.
  const hasOpenBusiness = useApp((app) => !app.needsSetup) && isLinked && !ownerSignedOut();
  const goBack = () => {
    useApp
      .getState()
      .boot({ businessOpened: true })
      .catch((failure: Error) => setError(failure.message));
  };

  if (needsAccount) {
    return (
      <SignInPage title="Pelluvo" subtitle="Sign in to load your existing businesses">
        <AccountForm initialMode="signin" onSignedIn={load} />
      </SignInPage>
    );
  }
  if (list?.signedIn && list.shops.length === 0) return <Onboarding />;
  return (
    <>
      <BusinessChooserView
        shops={list?.shops ?? null}
        working={working}
        error={error}
        images={images}
        onSelect={(shop) => void open(shop)}
        onRetry={() => void load()}
        nav={{
          onBack: hasOpenBusiness ? goBack : undefined,
          onSignOut: signOut,
          disabled: working !== null,
        }}
      />
      <OwnerPinDialog
        request={pinFor}
        busy={working !== null}
        onClose={() => setPinFor(null)}
        onSubmit={(shop, pin) => void open(shop, pin)}
      />
    </>
  );
}
