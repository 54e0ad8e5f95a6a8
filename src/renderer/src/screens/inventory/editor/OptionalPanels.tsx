// The editor's panels that only some shops need: the shelf place and the option groups.
import { MAX_SHELF_PART_LENGTH, shelfLabel } from '@shared/shelf';
import { api } from '../../../lib/api';
import { useLoad } from '../../../state';
import { Badge, Button, Input, Panel } from '../../../ui';
import type { ProductForm } from './product-form';

export function ShelfPanel({ form }: { form: ProductForm }) {
  const label = shelfLabel(form.values);
  const part = (key: 'shelfRack' | 'shelfRow' | 'shelfCol') => ({
    maxLength: MAX_SHELF_PART_LENGTH,
    'data-scan': 'refuse',
    ...form.field(key),
  });
  return (
    <Panel
      title="Where it sits"
      note="The rack or cupboard, then the row counting from the top and the column from the left. Shown on the register and on the shelf map so anyone can find it."
    >
      <div className="grid grid-cols-3 gap-3">
        <Input label="Rack / shelf" placeholder="A" {...part('shelfRack')} />
        <Input label="Row" placeholder="3" {...part('shelfRow')} />
        <Input label="Column" placeholder="5" {...part('shelfCol')} />
      </div>
      {label && <Badge icon="pin">{label}</Badge>}
    </Panel>
  );
}

export function OptionGroupsPanel({ form }: { form: ProductForm }) {
  const { data: groups = [] } = useLoad(() => api.catalog.modifierGroups(), []);
  const selectedGroups = form.values.modifierGroupIds;
  if (groups.length === 0) return null;
  return (
    <Panel title="Option groups">
      <div className="flex flex-wrap gap-2">
        {groups.map(({ id, name, required }) => {
          const isOn = selectedGroups.includes(id);
          const toggled = isOn
            ? selectedGroups.filter((other) => other !== id)
            : [...selectedGroups, id];
          return (
            <Button
              key={id}
              variant={isOn ? 'primary' : 'ghost'}
              aria-pressed={isOn}
              onClick={() => form.set({ modifierGroupIds: toggled })}
            >
              {name}
              {required === 1 && <span className="text-xs font-normal">·req</span>}
            </Button>
          );
        })}
      </div>
      <p className="text-xs text-muted">
        Selected groups open the customisation sheet when this item is tapped on the register.
      </p>
    </Panel>
  );
}
