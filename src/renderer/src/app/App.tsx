// The root component: picks the screen to show, with the toasts and dialogs above it.

import { profileFor } from '@shared/business';
import { useEffect, useMemo, useState } from 'react';
import { api, quiet } from '../lib/api';
import { onApiError } from '../lib/client';
import { mediaUrl } from '../lib/platform';
import { LoginScreen } from '../screens/sign-in';
import { useDialogs } from '../state/dialogs';
import { toastFailure } from '../state/failures';
import { subscribeToMainEvents, useApp } from '../state/store';
import { useToasts } from '../state/toasts';
import { lazyView, type UiHost, UiProvider } from '../ui';
import { Boot } from './Boot';

export function App() {
  const booted = useApp((app) => app.booted);
  useEffect(subscribeToMainEvents, []);
  return (
    <UiProvider host={useHost()}>
      {booted ? (
        <>
          <Gate />
          <LateOverlays />
        </>
      ) : (
        <Boot />
      )}
    </UiProvider>
  );
}

const BusinessChooser = lazyView(() => import('../screens/first-run'), 'BusinessChooser');
const Onboarding = lazyView(() => import('../screens/first-run'), 'Onboarding');
const Overlays = lazyView(() => import('./Overlays'), 'Overlays');
const Workplace = lazyView(() => import('./Workplace'), 'Workplace');

/** After the sign-in screen has been drawn, and before anyone can have signed in. */
const PRELOAD_DELAY_MS = 500;

function Gate() {
  const needsBusinessChoice = useApp((app) => app.needsBusinessChoice);
  const needsSetup = useApp((app) => app.needsSetup);
  const isSignedIn = useApp((app) => app.session !== null);
  useEffect(() => {
    const timer = setTimeout(() => Workplace.preload?.(), PRELOAD_DELAY_MS);
    return () => clearTimeout(timer);
  }, []);
  if (needsBusinessChoice) return <BusinessChooser />;
  if (needsSetup) return <Onboarding />;
  if (!isSignedIn) return <LoginScreen />;
  return <Workplace />;
}

/** Keeps the `motion` library, which the overlays need, from delaying the first screen. */
function LateOverlays() {
  const hasToast = useToasts(({ toasts }) => toasts.length > 0);
  const hasDialog = useDialogs(({ confirm, override }) => Boolean(confirm ?? override));
  const [isMounted, setIsMounted] = useState(false);
  if (!isMounted && (hasToast || hasDialog)) setIsMounted(true);
  useEffect(() => onApiError(toastFailure), []);
  useEffect(() => {
    const timer = setTimeout(() => setIsMounted(true), PRELOAD_DELAY_MS);
    return () => clearTimeout(timer);
  }, []);
  return isMounted && <Overlays />;
}

/** The services that the controls kit needs from the app. */
function useHost(): UiHost {
  const businessType = useApp((app) => app.settings?.businessType);
  const reduceMotion = useApp((app) => app.settings?.reduceMotion === 1);
  return useMemo(
    () => ({
      mediaUrl,
      pickImages: api.sys.pickImage,
      savePicture: (picture) => quiet('media:save', picture),
      notify: useToasts.getState().push,
      spaces: profileFor(businessType).space.many,
      reduceMotion,
    }),
    [businessType, reduceMotion],
  );
}
