// Returns an order to service, naming the dishes that the kitchen can't make.
import type { KitchenTicket } from '@shared/routes/kitchen';
import { api } from '../../lib/api';
import { toast, useAction, useDraft, useLastValue } from '../../state';
import { Checkbox, ControlGroup, FormButtons, Input, Modal, SwitchRow } from '../../ui';

export interface SendBackModalProps {
  /** null closes the dialog. */
  ticket: KitchenTicket | null;
  onClose: () => void;
  onDone: () => void;
}

export function SendBackModal({ ticket, onClose, onDone }: SendBackModalProps) {
  const shown = useLastValue(ticket);
  const names = shown?.items.map(({ name }) => name) ?? [];
  const form = useDraft(
    { picked: names.length === 1 ? names : [], reason: 'Out of stock', markUnavailable: true },
    { id: shown?.orderId, open: ticket !== null },
  );
  const { picked, reason, markUnavailable } = form.values;
  const send = useAction(
    ({ orderId }: KitchenTicket) => api.kitchen.sendBack(orderId, picked, reason, markUnavailable),
    {
      failure: 'Could not send the order back.',
      onDone: (_, { orderNo }) => {
        toast.success(`Order ${orderNo} sent back to service.`);
        onDone();
      },
    },
  );
  if (!shown) return null;

  const toggle = (name: string) =>
    form.set({
      picked: picked.includes(name) ? picked.filter((other) => other !== name) : [...picked, name],
    });

  return (
    <Modal
      open={ticket !== null}
      onClose={onClose}
      dismissible={!send.busy}
      size="sm"
      icon="warning"
      tone="danger"
      title={`Send back ${shown.orderNo}`}
      subtitle="Tell service what the kitchen cannot make. They change the order and send it again."
      footer={
        <FormButtons
          onCancel={onClose}
          variant="danger"
          disabled={picked.length === 0}
          loading={send.busy}
          onClick={() => send.run(shown)}
        >
          Send back
        </FormButtons>
      }
    >
      <div className="flex flex-col gap-4">
        <ControlGroup label="Not available" className="flex flex-col gap-1.5">
          {[...new Set(names)].map((name) => (
            <Checkbox
              key={name}
              checked={picked.includes(name)}
              onChange={() => toggle(name)}
              className="min-h-12 rounded-field border border-line px-3.5 py-2 text-base! wrap-anywhere *:accent-danger has-checked:border-danger has-checked:bg-danger-soft has-checked:text-danger"
            >
              {name}
            </Checkbox>
          ))}
        </ControlGroup>
        <Input label="Reason" maxLength={300} {...form.field('reason')} />
        <SwitchRow
          label="Also mark these as not available"
          hint="They show as Not available on this branch's register until you switch them back on."
          checked={markUnavailable}
          onChange={(markUnavailable) => form.set({ markUnavailable })}
        />
      </div>
    </Modal>
  );
}
