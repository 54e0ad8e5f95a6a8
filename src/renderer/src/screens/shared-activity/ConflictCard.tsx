// One conflict: this till's copy beside the shared one, and the two things a manager can do.
import type { LiveChange, LiveConflict } from '@shared/routes/live';
import { Button, Icon, SettingsCard } from '../../ui';
import { downloadJson } from './download-json';
import { ownRow, recordTitle } from './records';
import { SnapshotView } from './SnapshotView';

function Copy({ label, change, other }: { label: string; change: LiveChange; other: LiveChange }) {
  return (
    <details className="group min-w-0 rounded-field border border-line bg-raised">
      <summary className="control flex min-h-11 cursor-pointer list-none items-center justify-between gap-3 rounded-field px-3.5 font-semibold">
        {label}
        <Icon
          name="chevronDown"
          size={17}
          className="text-muted transition-transform group-open:rotate-180"
        />
      </summary>
      <div className="max-h-[36rem] overflow-y-auto border-t border-line px-1.5 py-2">
        <SnapshotView change={change} other={other} />
      </div>
    </details>
  );
}

export interface ConflictCardProps {
  conflict: LiveConflict;
  disabled: boolean;
  onUseShared: () => void;
}

export function ConflictCard({ conflict, disabled, onUseShared }: ConflictCardProps) {
  const { id, local, remote } = conflict;
  return (
    <SettingsCard
      tone="danger"
      icon="warning"
      title={<span className="wrap-anywhere">{recordTitle(ownRow(local) ? local : remote)}</span>}
      description="Another device changed this record while local changes were waiting."
      footer={
        <>
          <Button icon="download" onClick={() => downloadJson(`conflict-${id}.json`, conflict)}>
            Export both copies
          </Button>
          <Button variant="primary" icon="check" disabled={disabled} onClick={onUseShared}>
            Use shared version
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
