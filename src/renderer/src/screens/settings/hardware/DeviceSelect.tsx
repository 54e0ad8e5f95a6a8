// A drop-down of devices whose first entry leaves the choice to the system.
import { Select } from '../../../ui';

export interface DeviceSelectProps {
  label: string;
  devices: readonly { value: string; label: string }[];
  /** Null selects the first entry. */
  value: string | null;
  onChange: (value: string | null) => void;
  defaultLabel: string;
  /** Shown when the stored device is gone, which would otherwise look like the first entry. */
  missingLabel: string;
}

export function DeviceSelect(props: DeviceSelectProps) {
  const { label, devices, value, onChange, defaultLabel, missingLabel } = props;
  const options = [{ value: '', label: defaultLabel }, ...devices];
  if (value && !devices.some((device) => device.value === value)) {
    options.push({ value, label: missingLabel });
  }
  return (
    <Select
      label={label}
      options={options}
      value={value ?? ''}
      onChange={({ target }) => onChange(target.value || null)}
    />
  );
}
