// A new PIN, typed twice on the number pad.
import { Button, cx, NumberPad, PinDots } from '../../ui';

/**
 * Sets the dots, the readiness check and the too-short message. The heading spells out its digit
 * count as text, so the two must change together.
 */
const PIN_LENGTH = 4;

/**
 * Held by the parent, which gets a whole new entry on each change. A null `second` means the first
 * PIN is still being typed; a string, even an empty one, means the pad is now filling the
 * confirmation.
 */
export interface PinEntry {
  first: string;
  /** Null until the first entry has been submitted. */
  second: string | null;
  isMismatch: boolean;
}

export const EMPTY_PIN: PinEntry = { first: '', second: null, isMismatch: false };

/**
 * An unconfirmed entry is never ready, because a null `second` cannot equal a string. Two equal
 * but short entries fail too: "12" and "12" match, but 2 is not 4.
 */
export const pinReady = ({ first, second }: PinEntry): boolean =>
  first.length === PIN_LENGTH && first === second;

/**
 * The too-short message waits until the first entry has been submitted, so it doesn't nag during
 * typing. Submitting "12" shows it at once, and only "Start again" leads out, since no second
 * entry can make that PIN ready.
 */
function statusOf(entry: PinEntry): string {
  if (entry.isMismatch) return 'Those PINs do not match.';
  if (pinReady(entry)) return 'The PINs match.';
  return entry.second !== null && entry.first.length < PIN_LENGTH
    ? 'The first PIN was too short.'
    : '';
}

export function NewPinPad(props: { entry: PinEntry; onChange: (entry: PinEntry) => void }) {
  const { entry, onChange } = props;
  const { first, second, isMismatch } = entry;
  const confirming = second !== null;

  function submit(typed: string) {
    // The pad submits by itself, so an Enter typed out of habit arrives on an empty entry.
    if (typed === '') return;
    // Submitting the first PIN opens the confirmation. A mismatch empties only the second entry,
    // so "1234" then "1243" leaves "1234" to be confirmed again. A match changes nothing here,
    // because `pinReady` derives it from the entry.
    if (!confirming) onChange({ first: typed, second: '', isMismatch: false });
    else if (typed !== first) onChange({ first, second: '', isMismatch: true });
  }

  return (
    <div className="rounded-card border border-line p-4">
      <h4 className="text-center font-bold">
        {confirming ? 'Confirm the PIN' : '4-digit terminal PIN'}
      </h4>
      <p className="mb-3 text-center text-xs text-muted">Used to unlock the till during service.</p>
      <PinDots length={PIN_LENGTH} filled={(second ?? first).length} error={isMismatch} />
      <div className="flex h-11 items-center justify-center gap-1">
        <p
          role="status"
          className={cx(
            'text-xs font-semibold',
            pinReady(entry) ? 'text-brand-ink' : 'text-danger',
          )}
        >
          {statusOf(entry)}
        </p>
        {confirming && (
          <Button
            size="sm"
            variant="plain"
            className="underline"
            onClick={() => onChange(EMPTY_PIN)}
          >
            Start again
          </Button>
        )}
      </div>
      <NumberPad
        variant="pin"
        className="gap-2! *:h-12"
        value={second ?? first}
        onChange={(typed) =>
          onChange(
            confirming
              ? { first, second: typed, isMismatch: false }
              : { ...EMPTY_PIN, first: typed },
          )
        }
        onSubmit={submit}
      />
    </div>
  );
}
