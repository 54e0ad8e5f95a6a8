// The settings tab where the shop chooses the sound of its kitchen alerts.
import type { LibrarySound } from '@shared/routes/sounds';
import { api } from '../../../lib/api';
import { chime, playSrc, soundSrc } from '../../../lib/sound';
import { type Action, toast, useAction, useApp, useLoad } from '../../../state';
import {
  Badge,
  Button,
  cx,
  EmptyState,
  LoadFailed,
  LoadingNote,
  Notice,
  SettingsCard,
} from '../../../ui';

/** A library sound, or null for the built-in chime. */
type Choice = LibrarySound | null;

export function SoundSettings() {
  const stored = useApp((app) => app.settings?.notificationSound);
  const { data: sounds, error, loading, reload } = useLoad(api.sounds.list, []);
  const play = useAction(playSound, { failure: 'Could not play this sound.' });
  const choose = useAction((sound: Choice) => api.sounds.select(sound?.id ?? null), {
    failure: 'Could not set the notification sound.',
    onDone: async (sound) => {
      await useApp.getState().refreshSettings();
      const name = sound ? `“${sound.name}”` : 'The built-in chime';
      toast.success(`${name} is now your notification sound.`);
    },
  });

  return (
    <SettingsCard
      icon="bell"
      title="Notification sound"
      description="Played on this business's tills when an order is ready, sent back by the kitchen or running late, and when a new order reaches the kitchen. Windows and Android tills keep a copy, so it plays without internet too. Each alert plays the first few seconds."
    >
      <ul aria-label="Sounds" className="flex flex-col gap-2">
        {[null, ...(sounds ?? [])].map((sound) => (
          <SoundRow key={sound?.id ?? ''} sound={sound} play={play} choose={choose} />
        ))}
      </ul>
      {!sounds && !error && <LoadingNote>Loading the sound library…</LoadingNote>}
      {error && (
        <LoadFailed
          title="The sound library is not reachable"
          error={error}
          loading={loading}
          onRetry={reload}
        />
      )}
      {sounds?.length === 0 && (
        <EmptyState
          icon="bell"
          title="No sounds in the library yet"
          detail="The Pelluvo team adds notification sounds here. Until then, the built-in chime plays."
        />
      )}
      {stored && sounds?.every(({ id }) => id !== stored.id) && (
        <Notice tone="warn">
          “{stored.name}” was removed from the library. This till keeps playing its own copy until
          you choose another sound.
        </Notice>
      )}
    </SettingsCard>
  );
}

async function playSound(sound: Choice): Promise<void> {
  if (!sound) return chime();
  const stored = useApp.getState().settings?.notificationSound;
  const src = soundSrc(stored?.id === sound.id ? stored : await api.sounds.preview(sound.id));
  if (!src) throw new Error('That sound could not be played.');
  await playSrc(src);
}

interface SoundRowProps {
  sound: Choice;
  play: Action<[Choice]>;
  choose: Action<[Choice]>;
}

function SoundRow({ sound, play, choose }: SoundRowProps) {
  const isInUse = useApp((app) => app.settings?.notificationSound?.id === sound?.id);
  const title = sound?.name ?? 'Built-in chime';
  return (
    <li
      className={cx(
        'flex items-center gap-3.5 rounded-field border px-3.5 py-3',
        isInUse ? 'border-brand bg-brand-soft/50' : 'border-line',
      )}
    >
      <Button
        size="sm"
        icon="bell"
        aria-label={`Play ${title}`}
        loading={play.running?.[0] === sound}
        onClick={() => play.run(sound)}
      >
        Play
      </Button>
      <div className="min-w-0 flex-1">
        <p className={cx('font-semibold wrap-anywhere', isInUse && 'text-brand-ink')}>{title}</p>
        <p className="text-xs text-muted">
          {sound
            ? `${Math.max(1, Math.round(sound.size / 1024))} KB · MP3`
            : 'The standard Pelluvo chime'}
        </p>
      </div>
      {isInUse ? (
        <Badge tone="success" icon="check">
          In use
        </Badge>
      ) : (
        <Button
          size="sm"
          variant="primary"
          loading={choose.running?.[0] === sound}
          disabled={choose.busy || play.busy}
          onClick={() => choose.run(sound)}
        >
          Use this sound
        </Button>
      )}
    </li>
  );
}
