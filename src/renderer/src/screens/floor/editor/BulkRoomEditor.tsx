// Changes all rooms of a floor at once.
import { plural } from '@shared/words';
import {
  type FeatureDraft,
  FeatureFields,
  hasMistypedPrice,
  PricingFields,
  pricingOf,
} from '../../../features/spaces';
import { api } from '../../../lib/api';
import { AdditionsOf, toast, useAction, useDraft, useLastValue, useSaveAll } from '../../../state';
import { FormButtons, Modal, Panel, Switch } from '../../../ui';
import type { Zone } from '../board';
import { codeRange, toBulkPatch } from './layout';

const NO_FEATURES: FeatureDraft = {};
const BLANK = { setsPrices: true, prices: pricingOf(), setsFeatures: false, features: NO_FEATURES };

interface BulkRoomEditorProps {
  /** The editor is open while this is set. */
  zone: Zone | null;
  onClose: () => void;
  onSaved: () => Promise<void>;
}

export function BulkRoomEditor({ zone, onClose, onSaved }: BulkRoomEditorProps) {
  const open = zone !== null;
  const { name = '', tables = [] } = useLastValue(zone) ?? {};
  const { values, set } = useDraft(BLANK, { id: name, open });
  const { setsPrices, prices, setsFeatures, features } = values;
  const patch = toBulkPatch(setsPrices ? prices : null, setsFeatures ? features : null);
  const ids = tables.map(({ id }) => id);
  const rooms = plural(ids.length, 'room');

  const update = useAction(() => api.tables.updateMany(ids, patch), {
    failure: 'Could not update the rooms.',
    async onDone() {
      await onSaved();
      toast.success(`${rooms} updated.`);
      onClose();
    },
  });
  const { additions, saveAll } = useSaveAll(() =>
    Object.keys(patch).length > 0
      ? update.run()
      : toast.warn('Nothing to change yet.', 'Type a price or switch on the features.'),
  );

  return (
    <Modal
      open={open}
      onClose={onClose}
      dismissible={!update.busy}
      size="lg"
      icon="layers"
      title={`Edit every room on ${name}`}
      subtitle={`${rooms}: ${codeRange(tables)}`}
      footer={
        <FormButtons
          loading={update.busy}
          onClick={saveAll}
          icon="check"
          disabled={setsPrices && hasMistypedPrice(prices)}
          onCancel={onClose}
        >
          Update {rooms}
        </FormButtons>
      }
    >
      <div className="flex flex-col gap-4">
        <Panel>
          <Switch
            label="Set prices"
            hint="Blank boxes keep each room's own price."
            checked={setsPrices}
            onChange={(setsPrices) => set({ setsPrices })}
          />
          {setsPrices && (
            <PricingFields blankMeansKeep value={prices} onChange={(prices) => set({ prices })} />
          )}
        </Panel>
        <Panel>
          <Switch
            label="Set features"
            hint="Cooling, bed type, beds, chairs and fans are set on every room; facilities are added to what each has."
            checked={setsFeatures}
            onChange={(setsFeatures) => set({ setsFeatures })}
          />
          {setsFeatures && (
            <AdditionsOf value={additions}>
              <FeatureFields value={features} onChange={(features) => set({ features })} />
            </AdditionsOf>
          )}
        </Panel>
      </div>
    </Modal>
  );
}
