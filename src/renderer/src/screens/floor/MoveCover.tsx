// Moves a cover or a stay to another space, chosen by its code.
import { useState } from 'react';
import { useCart } from '../../features/cart/cart';
import { ticketLabel } from '../../features/cart/cover';
import { api } from '../../lib/api';
import { toast, useAction } from '../../state';
import { Button, Form, Input, Panel } from '../../ui';
import type { CoverProps } from './CoverBlock';
import { useFloor } from './use-floor';

export function MoveCover({ session, reload }: CoverProps) {
  const { one } = useFloor();
  const [code, setCode] = useState('');
  const texts = session.stay
    ? {
        title: 'Move to another room',
        placeholder: 'Room number, e.g. 204',
        unknown: `No room ${code}.`,
        failure: 'Could not move the guests.',
      }
    : {
        title: `Transfer ${one}`,
        placeholder: 'Destination code, e.g. B05',
        unknown: `No ${one} with code ${code}.`,
        failure: 'Transfer failed.',
      };

  async function transfer() {
    const destination = (await api.tables.list()).find((table) => table.code === code);
    if (destination) await api.tables.transfer(session.id, destination.id);
    return destination;
  }

  const move = useAction(transfer, {
    failure: texts.failure,
    async onDone(destination) {
      if (!destination) return void toast.error(texts.unknown);
      const { tableSessionId, setTable } = useCart.getState();
      if (tableSessionId === session.id) setTable(session.id, ticketLabel(destination));
      setCode('');
      await reload();
      toast.success(`Moved to ${destination.code}.`);
    },
  });

  return (
    <Panel dense title={texts.title}>
      <Form className="flex items-center gap-1.5" onSubmit={() => void move.run()}>
        <Input
          aria-label={texts.title}
          placeholder={texts.placeholder}
          className="flex-1 [&_input]:px-2.5 [&_input]:placeholder:text-xs"
          value={code}
          onChange={({ target }) => setCode(target.value.toUpperCase())}
        />
        <Button type="submit" variant="soft" className="px-3!" disabled={!code} loading={move.busy}>
          Move
        </Button>
      </Form>
    </Panel>
  );
}
