// A group of check boxes that edits a list of ids.
import { Checkbox, ControlGroup } from '../../../ui';

/**
 * Shows one check box per option and reports each tick as a whole new list, leaving the caller to
 * hold the value.
 */
interface TicksProps {
  legend: string;
  options: readonly { id: string; name: string }[];
  value: readonly string[];
  onChange: (value: string[]) => void;
}

/**
 * Ticking adds the id at the end and clearing filters it out, so ['a', 'b'] without 'a' becomes
 * ['b']. The list passed in is never changed.
 */
export function Ticks({ legend, options, value, onChange }: TicksProps) {
  return (
    <ControlGroup
      label={legend}
      className="grid grid-cols-[repeat(auto-fill,minmax(11.5rem,1fr))] gap-x-4"
    >
      {options.map(({ id, name }) => (
        <Checkbox
          key={id}
          checked={value.includes(id)}
          onChange={(isOn) =>
            onChange(isOn ? [...value, id] : value.filter((other) => other !== id))
          }
        >
          {name}
        </Checkbox>
      ))}
    </ControlGroup>
  );
}
