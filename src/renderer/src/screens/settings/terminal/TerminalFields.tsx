// The card terminal's protocol, connection and printing options.
import { DEFAULT_TERMINAL_HOST, type TerminalConfig } from '@shared/routes/terminal';
import { api } from '../../../lib/api';
import { toast, useAction, useDraft, useLoad } from '../../../state';
import {
  Button,
  ChoiceCard,
  ControlGroup,
  cx,
  Icon,
  Input,
  SegmentedField,
  Select,
  SwitchRow,
} from '../../../ui';
import { TerminalCurrency } from './TerminalCurrency';

/**
 * Shared by the parts of this form. They hold no copy of the config apart from text being typed,
 * so a switch or select shows its new value once `save` has led to a new `config`.
 */
export interface FieldsProps {
  config: TerminalConfig;
  /** Resolves to whether the patch was saved. */
  save: (patch: Partial<TerminalConfig>) => Promise<boolean>;
}

/**
 * The `as const` keeps the values as the literals 'tcp' and 'serial', so that the chosen one fits
 * the config's type when it is saved.
 */
const TRANSPORTS = [
  { value: 'tcp', label: 'Wireless / network', icon: 'wifi' },
  { value: 'serial', label: 'USB / serial cable', icon: 'scan' },
] as const;

/**
 * The values are numbers, as in the config. A select hands back text, so its handler turns the
 * choice into a number again.
 */
const BAUD_RATES = [9600, 19200, 38400, 57600, 115200].map((value) => ({
  value,
  label: String(value),
}));

/**
 * Two columns in the ratio 3 to 2, or one when narrow. The zero minimum lets a column shrink below
 * the width of its content, which a long port name would otherwise prevent.
 */
const PAIR = 'grid grid-cols-[minmax(0,3fr)_minmax(0,2fr)] items-start gap-3 narrow:grid-cols-1';

export function TerminalFields({ config, save }: FieldsProps) {
  const { host, port, label, timeoutSec } = config;
  // The draft holds text for all four fields, numbers included, so that a half-typed value isn't
  // converted while the user is still typing.
  const form = useDraft({ host, label, port: String(port), timeoutSec: String(timeoutSec) });

  /** Props for a field that saves when it loses the focus. */
  function field(key: keyof typeof form.values, parse: (text: string) => string | number) {
    // The text as it was at the last render. Both the saving and the marking below use this one
    // value, even if the draft changes while the save is under way.
    const text = form.values[key];
    async function onBlur() {
      // Parsing happens here and not on each keystroke: "8080" in the port field is saved as the
      // number 8080, while the draft is marked with the text "8080". If the save fails, the field
      // keeps its text and still counts as unsaved.
      if (await save({ [key]: parse(text) })) form.markSaved({ [key]: text });
    }
    // `onBlur` comes after the spread so that it wins over a handler of the same name from the
    // draft.
    return { ...form.field(key), onBlur };
  }
  const trim = (text: string) => text.trim();

  return (
    <>
      <Protocols config={config} save={save} />
      {config.driver !== 'simulator' && (
        <>
          <SegmentedField
            label="How is it connected?"
            options={TRANSPORTS}
            value={config.transport}
            onChange={(transport) => save({ transport })}
          />
          {config.transport === 'serial' ? (
            <SerialFields config={config} save={save} />
          ) : (
            <div className={PAIR}>
              <Input
                label="Terminal IP address"
                icon="wifi"
                placeholder={DEFAULT_TERMINAL_HOST}
                hint="The address shown in the terminal's own network menu."
                {...field('host', trim)}
              />
              <Input label="Port" type="number" {...field('port', Number)} />
            </div>
          )}
        </>
      )}
      <div className={PAIR}>
        <Input label="Name for this terminal" {...field('label', trim)} />
        <Input
          label="Wait for the card"
          type="number"
          suffix="sec"
          hint="How long before the sale is abandoned."
          {...field('timeoutSec', Number)}
        />
      </div>
      <TerminalCurrency config={config} save={save} />
      <div className="flex flex-col gap-2">
        <SwitchRow
          label="Print the bill automatically once the bank approves"
          hint="A declined or cancelled card prints nothing at all."
          checked={Boolean(config.autoPrintOnApproval)}
          onChange={(on) => save({ autoPrintOnApproval: on ? 1 : 0 })}
        />
        <SwitchRow
          label="Also print a merchant copy"
          hint="A second slip for the till drawer, for signature or filing."
          checked={Boolean(config.printMerchantCopy)}
          onChange={(on) => save({ printMerchantCopy: on ? 1 : 0 })}
        />
      </div>
    </>
  );
}

/**
 * The choices come from the main side, so a new driver needs no change here. Each card keeps its
 * check mark in the layout and merely hides it, so that the text doesn't shift when the choice
 * moves.
 */
function Protocols({ config, save }: FieldsProps) {
  // The list is loaded when the form opens. Until it arrives the group has its label but no cards.
  const drivers = useLoad(() => api.terminal.drivers(), []);
  return (
    <ControlGroup label="Protocol" className="flex flex-col gap-2">
      {drivers.data?.map(({ id, label, detail, needsHardware }) => (
        <ChoiceCard
          key={id}
          active={id === config.driver}
          onClick={() => save({ driver: id })}
          className="flex items-center gap-3 px-3.5 py-2.5"
        >
          <Icon name={needsHardware ? 'card' : 'sparkle'} size={20} className="text-brand-ink" />
          <span className="min-w-0 flex-1">
            <span className="block text-sm font-semibold text-ink">{label}</span>
            <span className="block text-xs leading-snug text-muted">{detail}</span>
          </span>
          <Icon
            name="check"
            size={18}
            className={cx('text-brand-ink', id !== config.driver && 'invisible')}
          />
        </ChoiceCard>
      ))}
    </ControlGroup>
  );
}

/**
 * Mounted only for a serial connection, so the ports aren't looked up for a network terminal.
 */
function SerialFields({ config, save }: FieldsProps) {
  const load = useLoad(() => api.terminal.ports(), []);
  // A separate action instead of a reload: the old list stays in place while the scan runs, and
  // only the button shows that it is busy.
  const rescan = useAction(() => api.terminal.ports(), {
    onDone(ports) {
      // Puts the fresh list where the first one was, so that the options below have a single
      // source.
      load.setData(ports);
      toast.info('Port list refreshed.');
    },
  });
  // The path is what gets saved; the rest is for recognising the device. The manufacturer stands
  // in for a missing friendly name, and with neither the label is the path alone, without a dash.
  const ports = (load.data ?? []).map(({ path, friendlyName, manufacturer }) => ({
    value: path,
    label: [path, friendlyName || manufacturer].filter(Boolean).join(' — '),
  }));
  // An unplugged terminal is missing from the list, but its port is still the saved one.
  const isListed = !config.path || ports.some(({ value }) => value === config.path);
  // A select needs an option for its current value, or it would seem to show another port. With
  // "COM4" saved and only "COM3" found, the list is the prompt, COM3 and "COM4 — not detected".
  const options = [
    { value: '', label: ports.length > 0 ? 'Choose a port…' : 'No serial devices detected' },
    ...ports,
    ...(isListed ? [] : [{ value: config.path, label: `${config.path} — not detected` }]),
  ];
  return (
    <div className={PAIR}>
      <div className="min-w-0">
        <Select
          label="USB port"
          options={options}
          value={config.path}
          onChange={({ target }) => save({ path: target.value })}
        />
        <Button
          variant="plain"
          size="sm"
          icon="refresh"
          className="mt-1"
          loading={rescan.busy}
          onClick={() => rescan.run()}
        >
          Rescan ports
        </Button>
      </div>
      <Select
        label="Baud rate"
        options={BAUD_RATES}
        value={config.baudRate}
        onChange={({ target }) => save({ baudRate: Number(target.value) })}
      />
    </div>
  );
}
