// The strip under the header that offers managers an update and follows its download.
import { hasRole } from '@shared/roles';
import type { UpdateState } from '@shared/routes/sys';
import { useEffect, useEffectEvent, useState } from 'react';
import { useNavigate } from 'react-router';
import { api, quiet } from '../../lib/api';
import { canUpdateApp } from '../../lib/platform';
import { readLocal, writeLocal } from '../../lib/storage';
import { describeFailure, toast, useApp, useLoad } from '../../state';
import { isAutoLockHeld } from '../../state/auto-lock-hold';
import { Button, Strip } from '../../ui';
import { DownloadBar } from './DownloadBar';
import { consumeAutoRestart, hasCartLines, useUpdateState } from './updater';

const DISMISSED = 'pelluvo-update-dismissed';
const EVERY_4_HOURS = 4 * 60 * 60 * 1000;

async function loadOfferedVersion(): Promise<string | null> {
  const { updateAvailable, latestVersion } = await api.sys.appRelease();
  return updateAvailable && latestVersion !== readLocal(DISMISSED) ? latestVersion : null;
}

/** Installs a downloaded update: on request, or at once if it was started with "Update Now". */
function useRestart(state: UpdateState | undefined) {
  const [isInstalling, setInstalling] = useState(false);

  async function restart(): Promise<void> {
    if (hasCartLines()) {
      toast.warn('Finish or park the current bill, then restart to update.');
      return;
    }
    setInstalling(true);
    try {
      await quiet('sys:updateInstall');
    } catch (error) {
      setInstalling(false);
      toast.warn(describeFailure(error));
    }
  }

  const onStatusChange = useEffectEvent(() => {
    if (state?.status === 'ready') {
      // A bill can be collected with an empty cart, and a restart would cut its payment off.
      if (consumeAutoRestart() && !isAutoLockHeld()) void restart();
    } else if (state && isInstalling) {
      // The request succeeded, but the installer could not be started.
      setInstalling(false);
      toast.warn(state.message);
    }
  });
  useEffect(() => onStatusChange(), [state]);

  return { isInstalling, restart };
}

function Banner() {
  const navigate = useNavigate();
  const offer = useLoad(loadOfferedVersion, [], { pollMs: EVERY_4_HOURS });
  const { data: state } = useUpdateState();
  const { isInstalling, restart } = useRestart(state);

  if (state?.status === 'downloading') {
    return (
      <Strip label="Update" icon="download" text="Downloading the update">
        <DownloadBar percent={state.percent ?? 0} className="w-72 narrow:w-full" />
      </Strip>
    );
  }
  if (state?.status === 'ready') {
    const text = isInstalling
      ? 'Installing the update. Pelluvo will restart by itself.'
      : 'The update is ready. Finish or park any bill, then restart.';
    return (
      <Strip label="Update" icon="download" text={text}>
        <Button variant="primary" icon="refresh" loading={isInstalling} onClick={restart}>
          Restart and update
        </Button>
      </Strip>
    );
  }

  const version = offer.data;
  if (!version) return null;
  const postpone = () => {
    writeLocal(DISMISSED, version);
    offer.setData(null);
  };
  const openCard = () => {
    offer.setData(null);
    void navigate('/settings/updates?now=1');
  };
  return (
    <Strip label="Update" icon="download" text={`Pelluvo ${version} is available.`}>
      <Button onClick={postpone}>Later</Button>
      <Button variant="primary" onClick={openCard}>
        Update Now
      </Button>
    </Strip>
  );
}

export function UpdatePrompt() {
  const isManager = useApp(({ user }) => hasRole(user?.role, 'manager'));
  return isManager && canUpdateApp() ? <Banner /> : null;
}
