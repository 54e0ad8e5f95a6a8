// One conflict: this till's copy beside the shared one, and the two things a manager can do.
import type { LiveChange, LiveConflict } from '@shared/routes/live';
import { Button, Fold, ScrollArea, SettingsCard } from '../../ui';
import { downloadJson } from './download-json';
import { ownRow, recordTitle } from './records';
import { SnapshotView } from './SnapshotView';
import { settleQuestion } from './settle-question';

/**
 * The other copy is passed along only for comparison: SnapshotView shows `change` and highlights
 * what `other` doesn't share.
 */
function Copy({ label, change, other }: { label: string; change: LiveChange; other: LiveChange }) {
  return (
    <Fold summary={<b>{label}</b>}>
      <ScrollArea className="-m-3.5 max-h-[36rem] flex-none overscroll-auto! px-1.5! py-2!">
        <SnapshotView change={change} other={other} />
      </ScrollArea>
    </Fold>
  );
}

/**
 * The card changes nothing itself. The page owns the action, and disables the button while a sync
 * or another settlement runs.
 */
export interface ConflictCardProps {
  conflict: LiveConflict;
  disabled: boolean;
  onUseShared: () => void;
}

/**
 * The title comes from this till's copy, unless the record was removed here; then the shared copy
 * names it. The export holds the whole conflict, both copies included, and stays available while
 * the other button is disabled.
 */
export function ConflictCard({ conflict, disabled, onUseShared }: ConflictCardProps) {
  // The two copies are passed to the folds crosswise, so each side highlights its own differences.
  const { id, local, remote } = conflict;
  return (
    <SettingsCard
      tone="danger"
      icon="warning"
      title={recordTitle(ownRow(local) ? local : remote)}
      description="Another device changed this record while local changes were waiting."
      footer={
        <>
          <Button icon="download" onClick={() => downloadJson(`conflict-${id}.json`, conflict)}>
            Export both copies
          </Button>
          <Button variant="primary" icon="check" disabled={disabled} onClick={onUseShared}>
            {settleQuestion(conflict).button}
          </Button>
        </>
      }
    >
      <div className="grid grid-cols-2 items-start gap-3 narrow:grid-cols-1">
        <Copy label="This device" change={local} other={remote} />
        <Copy label="Shared copy" change={remote} other={local} />
      </div>
    </SettingsCard>
  );
}
