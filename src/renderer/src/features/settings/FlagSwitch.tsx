// A switch bound to a setting that is stored as 1 or 0.
import { useApp } from '../../state';
import { SwitchRow } from '../../ui';
import { saveSetting } from './save-setting';

export interface FlagSwitchProps {
  setting: 'cloudSyncEnabled' | 'taxInclusive' | 'reduceMotion' | 'visionEnabled' | 'visionAutoAdd';
  label: string;
  hint?: string;
}

export function FlagSwitch({ setting, ...texts }: FlagSwitchProps) {
  const isOn = useApp((app) => app.settings?.[setting] === 1);
  return (
    <SwitchRow
      {...texts}
      checked={isOn}
      onChange={(on) => saveSetting({ [setting]: on ? 1 : 0 })}
    />
  );
}
