// Records an item that was left in a room.
import { MAX_NOTE_CHARS } from '@shared/housekeeping';
import type { Table } from '@shared/routes/tables';
import { useState } from 'react';
import { call, quiet } from '../../lib/api';
import { date, dateTime } from '../../lib/format';
import { pickFiles } from '../../lib/platform';
import { useAction, useDraft, useLoad } from '../../state';
import { Button, IconButton, Input, Notice, Select, SettingsCard } from '../../ui';
import { PHOTO_TYPES, preparePhoto } from './found-photo';
import { roomOptions, type Step } from './housekeeping';

/**
 * Choosing a room loads its stays and cleaning tasks, which fill the two link fields. The item's
 * own texts and photo live in a separate draft, so changing the room does not discard them. Saving
 * sends both drafts in a single request through the parent's `step`.
 */
export function FoundForm({ rooms, step }: { rooms: Table[]; step: Step }) {
  // Empty means that no room is chosen: the context is then not loaded, and saving stays disabled.
  // It is held outside the drafts because both the load and the link draft depend on it.
  const [tableId, setTableId] = useState('');
  const item = useDraft({ description: '', location: '', photo: '' });
  const context = useLoad(() => quiet('housekeeping:roomContext', { tableId }), [tableId], {
    enabled: tableId !== '',
    discardStale: true,
    // The next guests may have moved in since the last item was saved.
    live: true,
  });
  // Empty lists until the context has loaded, so both selects then offer just their "No linked"
  // choice.
  const { stays = [], tasks = [] } = context.data ?? {};
  // Suggests the first stay and the first task of the room, or no link where there is none. The
  // room's id identifies the draft, so that links picked for one room do not stay on for the next.
  const links = useDraft(
    { sessionId: stays[0]?.id ?? '', taskId: tasks[0]?.id ?? '' },
    { id: tableId },
  );
  const { description, location, photo } = item.values;

  // `failure: false` leaves the message to the notice in the card, which reads `attach.error`.
  const attach = useAction(preparePhoto, {
    failure: false,
    onDone: (prepared) => item.set({ photo: prepared }),
  });
  // One notice serves both sources. A photo problem comes first and hides a failed load of the
  // room until it is cleared.
  const error = attach.error ?? context.error;

  async function choosePhoto() {
    const [file] = await pickFiles({ accept: PHOTO_TYPES.join(',') });
    // Closing the file dialog without a choice gives no file, and the photo attached before stays.
    if (file) await attach.run(file);
  }

  async function save() {
    // A photo that could not be prepared does not prevent saving, so its message is cleared before
    // the item is sent without it.
    attach.clearError();
    // The selects use an empty string for "no link", and the draft uses one for "no photo". Both
    // are sent as null.
    const isSaved = await step.run(() =>
      call('housekeeping:recordFound', {
        tableId,
        description,
        location,
        sessionId: links.values.sessionId || null,
        taskId: links.values.taskId || null,
        photo: photo || null,
      }),
    );
    // `item.values` is what this call has just sent, not what may have been typed while it was
    // running. After a failure the draft is left alone, so nothing has to be entered again.
    if (isSaved) item.markSaved(item.values);
  }

  // Room, description and location are required, and spaces alone do not count as text. Photo,
  // stay and task are optional.
  const isComplete = tableId && description.trim() && location.trim();
  return (
    <SettingsCard title="Record a found item">
      <div className="grid grid-cols-3 items-end gap-3 narrow:grid-cols-1">
        <Select
          label="Room"
          options={roomOptions(rooms)}
          value={tableId}
          onChange={({ target }) => setTableId(target.value)}
        />
        <Input
          label="Item description"
          placeholder="Describe the item"
          maxLength={MAX_NOTE_CHARS}
          {...item.field('description')}
        />
        <Input
          label="Storage location"
          placeholder="Stored at / reference"
          maxLength={MAX_NOTE_CHARS}
          {...item.field('location')}
        />
        <Select
          label="Guest stay"
          options={[
            { value: '', label: 'No linked stay' },
            ...stays.map(({ id, guest_name, opened_at }) => ({
              value: id,
              label: `${guest_name ?? 'Guest'} / ${date(opened_at)}`,
            })),
          ]}
          {...links.field('sessionId')}
        />
        <Select
          label="Cleaning task"
          options={[
            { value: '', label: 'No linked task' },
            ...tasks.map(({ id, status, created_at }) => ({
              value: id,
              label: `${dateTime(created_at)} / ${status}`,
            })),
          ]}
          {...links.field('taskId')}
        />
        <div className="flex h-11 items-center gap-2">
          {photo && (
            <img
              src={photo}
              alt="Found item preview"
              className="size-11 rounded-field object-cover"
            />
          )}
          <Button icon="camera" loading={attach.busy} onClick={choosePhoto}>
            Item photo
          </Button>
          {photo && (
            <IconButton icon="trash" label="Remove photo" onClick={() => item.set({ photo: '' })} />
          )}
        </div>
      </div>
      {error && <Notice tone="danger">{error}</Notice>}
      <Button
        variant="primary"
        icon="save"
        className="h-11! self-end narrow:w-full"
        // Until the room's stays have loaded, the item would be linked to none of them.
        disabled={!isComplete || step.busy || attach.busy || context.loading}
        onClick={save}
      >
        Save found item
      </Button>
    </SettingsCard>
  );
}
