// The card terminal's live status, and how a card payment works.
import type { TerminalConfig, TerminalStatus } from '@shared/routes/terminal';
import { isLive } from '../../../features/payment';
import { Dot, SettingsCard, StatRow, StatRows } from '../../../ui';
import { Steps } from '../Steps';

/**
 * Swaps the underscore for a space and leaves the capitals to CSS: "present_card" is in the page
 * as "present card" and appears as "Present Card".
 */
const word = (text: string) => <span className="capitalize">{text.replace('_', ' ')}</span>;

export interface TerminalSideCardsProps {
  config: TerminalConfig;
  /**
   * Undefined before the first status arrives. The key is required all the same, so that a caller
   * can't forget to pass it.
   */
  status: TerminalStatus | undefined;
}

/**
 * Prefers what the terminal reports and fills the gaps from the saved config, so the card has
 * something to show before there is a status. The detail and error rows appear only when they have
 * text.
 */
export function TerminalSideCards({ config, status }: TerminalSideCardsProps) {
  // The configured address, used when the status names no target. A serial terminal gives its
  // port's path, or a dash if none is chosen; a network one with host "pos" and port 8080 gives
  // "pos:8080".
  const address =
    config.transport === 'serial' ? config.path || '—' : `${config.host}:${config.port}`;
  // The connection row falls back with `||`, so a blank target is replaced too, while the state
  // and driver rows use `??` and give way only when the value is missing. The dot's colour and the
  // sentence beside it both follow `isLive`, so they can't disagree; the pulse marks a busy
  // terminal.
  return (
    <div className="flex min-w-0 flex-col gap-4">
      <SettingsCard icon="plug" title="Live status">
        <StatRows>
          <StatRow label="State" value={word(status?.state ?? 'unknown')} />
          <StatRow label="Driver" value={word(status?.driver ?? config.driver)} />
          <StatRow label="Connection" value={status?.target || address} />
          {status?.detail && <StatRow label="Terminal says" value={status.detail} />}
          {status?.lastError && (
            <StatRow label="Last error" tone="danger" value={status.lastError} />
          )}
        </StatRows>
        <p className="flex items-center gap-2.5 text-sm text-muted">
          <Dot tone={isLive(status) ? 'brand' : 'muted'} pulse={status?.state === 'busy'} />
          {isLive(status)
            ? 'Ready to take a card payment'
            : 'Not connected — card payments fall back to manual entry'}
        </p>
      </SettingsCard>
      <SettingsCard icon="list" title="What happens at the counter">
        <Steps>
          <p>
            The cashier taps <b>Card</b> on the payment screen.
          </p>
          <p>The exact bill total is sent to the machine — nothing is typed.</p>
          <p>The customer taps, inserts or swipes and enters their PIN.</p>
          <p>
            On <b>approval</b>, the payment is recorded with its authorisation code and the receipt
            prints by itself.
          </p>
          <p>
            On <b>decline</b>, nothing is recorded and <b>no receipt is printed</b>. The ticket
            stays open so the cashier can retry or take cash.
          </p>
        </Steps>
      </SettingsCard>
      <SettingsCard icon="info" title="About terminal protocols">
        <p className="text-sm leading-relaxed text-muted">
          Card machines do not share one standard — your acquirer decides which dialect the terminal
          speaks. The two protocols above cover most integrations, and the field order can be
          adapted in{' '}
          <code className="text-xs wrap-anywhere">src/main/services/terminal/drivers</code> to match
          the ECR specification your bank supplies. Start with the simulator to rehearse the flow,
          including a decline.
        </p>
      </SettingsCard>
    </div>
  );
}
