// A group of check boxes that edits a list of ids.
import { Checkbox } from '../../../ui';

interface TicksProps {
  legend: string;
  options: readonly { id: string; name: string }[];
  value: readonly string[];
  onChange: (value: string[]) => void;
}

export function Ticks({ legend, options, value, onChange }: TicksProps) {
  return (
    <fieldset className="min-w-0">
      <legend className="text-xs font-semibold text-muted">{legend}</legend>
      <div className="grid grid-cols-[repeat(auto-fill,minmax(11rem,1fr))] gap-x-3">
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
      </div>
    </fieldset>
  );
}
