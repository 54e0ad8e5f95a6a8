// Chooses the product scanner's camera.

import { FlagSwitch, saveSetting } from '../../../features/settings';
import { useApp, useLoad } from '../../../state';
import { Notice, SettingsCard } from '../../../ui';
import { DeviceSelect } from './DeviceSelect';

async function listCameras() {
  const devices = await navigator.mediaDevices.enumerateDevices();
  return (
    devices
      // Until camera access is allowed, a device has no id and can't be chosen.
      .filter(({ kind, deviceId }) => kind === 'videoinput' && deviceId)
      .map(({ deviceId, label }, i) => ({ value: deviceId, label: label || `Camera ${i + 1}` }))
  );
}

export function CameraSettings() {
  const chosen = useApp((app) => app.settings?.cameraDeviceId ?? null);
  const { data: cameras = [], loading } = useLoad(listCameras, []);
  return (
    <SettingsCard
      icon="camera"
      title="Camera"
      description="Used by the product scanner. A fixed camera pointed at the counter, in consistent light, gives the best recognition."
    >
      <DeviceSelect
        label="Preferred camera"
        devices={cameras}
        value={chosen}
        onChange={(cameraDeviceId) => saveSetting({ cameraDeviceId })}
        defaultLabel="Automatic"
        missingLabel={loading ? '' : 'Chosen camera (not connected)'}
      />
      <FlagSwitch setting="visionEnabled" label="Camera capture on the register" />
      <FlagSwitch setting="visionAutoAdd" label="Add confident matches automatically" />
      {!loading && cameras.length === 0 && (
        <Notice tone="warn">
          No camera detected. Open the scanner once and allow camera access so Windows lists the
          device.
        </Notice>
      )}
    </SettingsCard>
  );
}
