// Saves a switch or a choice as soon as it changes.
import type { SettingsPatch } from '@shared/routes/settings';
import { toastFailure, useApp } from '../../state';

/** After a failure the control still shows the stored value. */
export function saveSetting(patch: SettingsPatch): void {
  useApp.getState().patchSettings(patch).catch(toastFailure);
}
