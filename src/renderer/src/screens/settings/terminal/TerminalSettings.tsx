// The "Card machine" tab. Every change is saved at once.
import type { TerminalStatus } from '@shared/routes/terminal';
import { isLive, useTerminalStatus } from '../../../features/payment';
import { api } from '../../../lib/api';
import { useAction, useLoad } from '../../../state';
import { Badge, Loaded, LoadingNote, SettingsCard, SwitchRow } from '../../../ui';
import { TerminalFields } from './TerminalFields';
import { TerminalSideCards } from './TerminalSideCards';
import { TestButtons, TestResults, useTerminalTests } from './TerminalTests';

export function TerminalSettings() {
  // The single copy of the config on this tab. The form and the side cards are both drawn from it.
  const load = useLoad(() => api.terminal.config(), []);
  const status = useTerminalStatus();
  // Held here and not in the components that use it, because the buttons sit in the card's footer
  // and the results in its body, and both need the same state.
  const tests = useTerminalTests();

  // Takes a patch with just the changed fields and gets the config back.
  const { run: save } = useAction(api.terminal.saveConfig, {
    onDone(config) {
      // Showing the returned config, not the patch, keeps the controls in step with what was
      // stored.
      load.setData(config);
      // A connection result was obtained with the former settings and says nothing about the new
      // ones.
      tests.clearTest();
    },
  });

  return (
    <Loaded load={load} placeholder={<LoadingNote>Loading…</LoadingNote>}>
      {(config) => (
        <div className="grid items-start gap-4 lg:grid-cols-[minmax(0,8fr)_minmax(0,5fr)]">
          <SettingsCard
            icon="card"
            title="Card swiping machine"
            description="Send the bill to the terminal automatically — no typing, no mistyped totals."
            aside={<StateBadge isEnabled={Boolean(config.enabled)} status={status} />}
            stickyFooter
            footer={
              Boolean(config.enabled) && <TestButtons tests={tests} isConnected={isLive(status)} />
            }
          >
            <SwitchRow
              label="Send the bill amount to the card machine"
              hint="Off, the Card tender just asks the cashier to confirm a payment taken by hand."
              checked={Boolean(config.enabled)}
              onChange={(on) => save({ enabled: on ? 1 : 0 })}
            />
            {Boolean(config.enabled) && (
              <>
                <TerminalFields config={config} save={save} />
                <TestResults tests={tests} />
              </>
            )}
          </SettingsCard>
          <TerminalSideCards config={config} status={status} />
        </div>
      )}
    </Loaded>
  );
}

/**
 * The order of the checks matters: being switched off outranks whatever the status reports, and a
 * live terminal outranks the name of its state.
 */
function StateBadge({ isEnabled, status }: { isEnabled: boolean; status?: TerminalStatus }) {
  if (!isEnabled) return <Badge tone="muted">Off</Badge>;
  if (isLive(status)) return <Badge icon="check">Connected</Badge>;
  // Reached when the terminal is on but not live. An error is red and other states are amber, with
  // "idle" until a status has arrived. The capital letter comes from the CSS class.
  return (
    <Badge tone={status?.state === 'error' ? 'danger' : 'warn'} icon="clock" className="capitalize">
      {status?.state ?? 'idle'}
    </Badge>
  );
}
