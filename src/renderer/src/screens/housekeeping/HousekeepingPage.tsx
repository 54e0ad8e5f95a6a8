// The housekeeping page: the cleaning worklist, its history, and found property.
import { isReception, isWorker } from '@shared/housekeeping';
import type { FoundItem, HousekeepingTask } from '@shared/routes/housekeeping';
import type { User } from '@shared/routes/staff';
import { useState } from 'react';
import { call, quiet } from '../../lib/api';
import { toast, useAction, useApp, useLoad } from '../../state';
import { Button, Checkbox, EmptyState, Loaded, Notice, Page, Segmented } from '../../ui';
import { CollectionModal } from './CollectionModal';
import { FoundForm } from './FoundForm';
import { FoundList } from './FoundList';
import { createFoundLoader, loadChoices, type Step } from './housekeeping';
import { PreparationForm } from './PreparationForm';
import { TaskList } from './TaskList';
import { TaskModal } from './TaskModal';

const POLL_MS = 4000;

const VIEWS = [
  { value: 'work', label: 'Worklist' },
  { value: 'history', label: 'Cleaning history' },
  { value: 'found', label: 'Found property' },
] as const;

export function HousekeepingPage() {
  const user = useApp((app) => app.user);
  const isHotel = useApp((app) => app.settings?.businessType === 'hotel');
  if (isHotel && user && isWorker(user.role)) return <Housekeeping user={user} />;
  return (
    <EmptyState
      icon="bed"
      className="flex-1"
      title="Housekeeping"
      detail="Hotel reception and room-service staff can use this worklist."
    />
  );
}

function Housekeeping({ user }: { user: User }) {
  const [view, setView] = useState<(typeof VIEWS)[number]['value']>('work');
  const [isOnlyMine, setOnlyMine] = useState(false);
  // A dialog keeps the version that it was opened with, so a write on a stale one is refused.
  const [opened, setOpened] = useState<HousekeepingTask | FoundItem | null>(null);
  const task = opened && 'checklist' in opened ? opened : null;
  const collected = opened && 'claimant' in opened ? opened : null;
  const isFound = view === 'found';
  const isHistory = view === 'history';

  const tasks = useLoad(() => quiet('housekeeping:list', { history: isHistory }), [isHistory], {
    enabled: !isFound,
    pollMs: POLL_MS,
    discardStale: true,
  });
  const [loadFound] = useState(createFoundLoader);
  const found = useLoad(loadFound, [], { enabled: isFound, pollMs: POLL_MS });
  const choices = useLoad(loadChoices, [view], { live: true });
  const { rooms = [], staff = [] } = choices.data ?? {};
  const current = isFound ? found : tasks;

  const step: Step = useAction((write: () => Promise<unknown>) => write(), {
    async onDone() {
      show(null);
      await current.refresh();
      toast.success('Housekeeping updated.');
    },
  });
  const error = (opened ? null : step.error) ?? choices.error;

  /** Also for a response, which leaves alone what was opened or closed since the request. */
  function show(next: typeof opened) {
    step.clearError();
    setOpened((now) => (now === opened ? next : now));
  }
  const openById = useAction((id: string) => call('housekeeping:task', { id }), {
    opens: true,
    // A reloaded task that was approved meanwhile has nothing left to do.
    onDone: (latest) => show(task && latest.status === 'completed' ? null : latest),
  });

  return (
    <>
      <Page
        crumbs={false}
        title="Housekeeping"
        subtitle="Assign cleaning, inspect rooms and track found property."
        bodyKey={view}
        toolbar={
          <>
            <Segmented
              aria-label="View"
              className="narrow:w-full narrow:*:flex-auto narrow:*:px-2"
              options={VIEWS}
              value={view}
              onChange={setView}
            />
            {!isFound && (
              <Checkbox checked={isOnlyMine} onChange={setOnlyMine} className="px-2">
                Assigned to me
              </Checkbox>
            )}
            <Button
              icon="refresh"
              className="ml-auto"
              onClick={() => Promise.all([current.reload(), choices.refresh()])}
            >
              Refresh
            </Button>
          </>
        }
      >
        {error && <Notice tone="danger">{error}</Notice>}
        {view === 'work' && isReception(user.role) && <PreparationForm rooms={rooms} step={step} />}
        {isFound ? (
          <>
            <FoundForm rooms={rooms} step={step} />
            <Loaded load={found}>
              {(items) => (
                <FoundList
                  items={items}
                  busy={step.busy}
                  onOpenTask={openById.run}
                  onCollect={isReception(user.role) ? show : undefined}
                />
              )}
            </Loaded>
          </>
        ) : (
          <Loaded load={tasks}>
            {(list) => (
              <TaskList
                tasks={list.filter(({ assigned_to }) => !isOnlyMine || assigned_to === user.id)}
                isHistory={isHistory}
                busy={step.busy}
                onOpen={show}
              />
            )}
          </Loaded>
        )}
      </Page>
      <TaskModal
        task={task}
        user={user}
        staff={staff}
        step={step}
        onReload={openById.run}
        onClose={() => show(null)}
      />
      <CollectionModal item={collected} step={step} onClose={() => show(null)} />
    </>
  );
}
