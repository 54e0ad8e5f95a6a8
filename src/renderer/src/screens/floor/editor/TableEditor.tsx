// Adds spaces (one, a numbered run, or whole floors of rooms) or edits one.
import { useState } from 'react';
import { hasMistypedPrice, spacesLabel } from '../../../features/spaces';
import { api } from '../../../lib/api';
import { AdditionsOf, toast, useAction, useDraft, useLastValue, useSaveAll } from '../../../state';
import { FormButtons, Modal, Segmented } from '../../../ui';
import { useFloor } from '../use-floor';
import {
  codeRange,
  type EditorTarget,
  type FloorCounts,
  initialValues,
  prefixOf,
  roomDetails,
  toTableInput,
  type Way,
  zoneOf,
} from './layout';
import { FloorsFields, RunFields } from './ManyFields';
import { SpaceFields } from './SpaceFields';

interface TableEditorProps {
  /** The editor is open while this is set. */
  target: EditorTarget | null;
  onClose: () => void;
  onSaved: () => Promise<void>;
}

export function TableEditor(props: TableEditorProps) {
  const target = useLastValue(props.target);
  return target && <EditorForm {...props} target={target} open={props.target !== null} />;
}

function EditorForm(props: TableEditorProps & { target: EditorTarget; open: boolean }) {
  const { target, open, onClose, onSaved } = props;
  const { table } = target;
  const { profile, words, one, many, isHotel } = useFloor();
  const form = useDraft(initialValues(target, profile), { id: table?.id, open });
  // Kept between openings: the next wing is usually built like the last.
  const [counts, setCounts] = useState<FloorCounts>({ floors: 3, roomsPerFloor: 15 });
  const { values } = form;
  const { way, seats, count, startAt, startFloor } = values;
  const zone = zoneOf(values);

  async function finish(title: string, detail?: string) {
    await onSaved();
    toast.success(title, detail);
    onClose();
  }

  const saveOne = useAction(() => api.tables.save(toTableInput(values, table, profile)), {
    failure: 'Could not save.',
    onDone: ({ code }) => finish(table ? `${code} updated.` : `${code} added to ${zone}.`),
  });
  const addRun = useAction(
    () => api.tables.addMany({ zone, prefix: prefixOf(values), count, seats, startAt }),
    {
      failure: 'Could not add them.',
      onDone: (added) =>
        finish(`${spacesLabel(added.length, words)} added.`, `${codeRange(added)} in ${zone}.`),
    },
  );
  const addFloors = useAction(
    () => api.tables.addFloors({ ...counts, startFloor, capacity: seats, ...roomDetails(values) }),
    {
      failure: 'Could not add them.',
      async onDone(added) {
        if (added.length > 0) {
          return finish(`${spacesLabel(added.length, words)} added.`, `${codeRange(added)}.`);
        }
        await onSaved();
        toast.warn(
          'Those rooms are already on the board.',
          'Start from a floor that does not exist yet.',
        );
      },
    },
  );

  const ways = {
    floors: {
      tab: `Floors & ${many}`,
      button: `Add ${spacesLabel(counts.floors * counts.roomsPerFloor, words)}`,
      action: addFloors,
      fields: <FloorsFields form={form} counts={counts} onCounts={setCounts} />,
    },
    one: {
      tab: `One ${one}`,
      button: table ? 'Save changes' : `Add ${one}`,
      action: saveOne,
      fields: <SpaceFields form={form} target={target} />,
    },
    run: {
      tab: `A run of ${many}`,
      button: `Add ${spacesLabel(count, words)}`,
      action: addRun,
      fields: <RunFields form={form} />,
    },
  };
  const offered: Way[] = isHotel ? ['floors', 'one', 'run'] : ['one', 'run'];
  const { button, action, fields } = ways[way];
  const { additions, saveAll } = useSaveAll(() => action.run());
  const editable = `${words.code}, ${words.zone} or ${words.capacity}`.toLowerCase();

  return (
    <Modal
      open={open}
      onClose={onClose}
      dismissible={!action.busy}
      size={isHotel ? 'lg' : 'md'}
      icon={table ? 'pencil' : 'table'}
      title={table ? `Edit ${table.code}` : `Add ${many}`}
      subtitle={table ? `Change its ${editable}.` : `Set up the ${many} this shop books.`}
      footer={
        <FormButtons
          loading={action.busy}
          onClick={saveAll}
          icon={table ? 'check' : 'plus'}
          disabled={
            (way === 'one' && !values.code.trim()) ||
            (way !== 'run' && hasMistypedPrice(values.prices))
          }
          onCancel={onClose}
        >
          {button}
        </FormButtons>
      }
    >
      <div className="flex flex-col gap-4">
        {!table && (
          <Segmented
            block
            value={way}
            onChange={(way) => action.busy || form.set({ way })}
            options={offered.map((value) => ({ value, label: ways[value].tab }))}
          />
        )}
        <AdditionsOf value={additions}>{fields}</AdditionsOf>
      </div>
    </Modal>
  );
}
