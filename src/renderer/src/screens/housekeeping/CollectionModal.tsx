// Records who collected a found item.
import { MAX_CLAIMANT_CHARS } from '@shared/housekeeping';
import type { FoundItem } from '@shared/routes/housekeeping';
import { call } from '../../lib/api';
import { useDraft, useLastValue } from '../../state';
import { Form, FormButtons, Input, Modal } from '../../ui';
import type { Step } from './housekeeping';

/**
 * The parent opens the dialog by setting `item` and closes it by clearing it. A successful save
 * does not call `onClose` here, so closing is up to whoever owns `step` and `item`.
 */
interface CollectionModalProps {
  /** The modal is open while this is set. */
  item: FoundItem | null;
  step: Step;
  onClose: () => void;
}

/**
 * `item` stays inside `props` so that the name is free for the remembered one below. The confirm
 * button sits in the footer, outside the form, and submits it through the shared name
 * "collection".
 */
export function CollectionModal({ step, onClose, ...props }: CollectionModalProps) {
  const open = props.item !== null;
  // Keeps the description on show while the dialog closes and the prop is already null.
  const item = useLastValue(props.item);
  // Tied to the item's id, so that a name typed for one item is not carried over to another.
  const form = useDraft({ claimant: '' }, { id: item?.id, open });
  if (!item) return null;
  const { claimant } = form.values;
  // The version goes along with the id, so the request says which state of the item was on screen.
  const { id, version } = item;
  return (
    <Modal
      open={open}
      onClose={onClose}
      dismissible={!step.busy}
      size="sm"
      icon="gift"
      title="Record collection"
      subtitle={<span className="wrap-anywhere">{item.description}</span>}
      footer={
        <FormButtons
          loading={step.busy}
          form="collection"
          disabled={!claimant.trim()}
          onCancel={onClose}
        >
          Confirm collection
        </FormButtons>
      }
    >
      <Form
        id="collection"
        onSubmit={() =>
          void step.run(() => call('housekeeping:returnFound', { id, version, claimant }))
        }
      >
        <Input
          data-scan="refuse"
          autoFocus
          label="Collector and reference"
          placeholder="Collector name and collection reference"
          maxLength={MAX_CLAIMANT_CHARS}
          error={step.error}
          {...form.field('claimant')}
        />
      </Form>
    </Modal>
  );
}
