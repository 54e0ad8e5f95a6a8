// Saves a switch or a choice as soon as it changes.
import type { SettingsPatch } from '@shared/routes/settings';
import { toastFailure, useApp } from '../../state';

/**
 * Not a `useAction`, which would drop a second change made while the first is being saved. After a
 * failure the control still shows the stored value.
 */
export function saveSetting(patch: SettingsPatch): void {
  useApp.getState().patchSettings(patch).catch(toastFailure);
}
