// Who is in a room and until when, with the quick ways to extend the stay.
import type { StayDetail, StayPatch } from '@shared/routes/stay';
import type { Stay, TableSession } from '@shared/routes/tables';
import { HOUR_MS } from '@shared/stay';
import { plural } from '@shared/words';
import { useState } from 'react';
import { overdueLabel, when } from '../../features/spaces';
import { joinFacts, money } from '../../lib/format';
import type { Action } from '../../state';
import { Badge, Button, cx, Fact, Panel, Switch } from '../../ui';
import { nextDay } from './stay-form';

/**
 * The card reads the room and guest facts from `session` and `stay`, and the overdue time, nights
 * and refunds from `detail`, which arrives later. It changes the stay through `update` alone, and
 * leaves the full form to the parent through `onChange`.
 */
interface StayCardProps {
  session: TableSession;
  stay: Stay;
  /** Undefined until they have loaded. */
  detail: Pick<StayDetail, 'charges' | 'refunded'> | undefined;
  /**
   * The message is what the user reads after a successful save, so each caller words its own
   * change.
   */
  update: Action<[patch: StayPatch, message: string]>;
  onChange: () => void;
}

/**
 * The ID type is shown only together with a number: number 123 without a type reads "ID 123", and
 * a type without a number is left out. `||` is needed at the end because joining nothing gives an
 * empty string, which `??` would let through.
 */
function contactLine({ guestPhone, idType, idNumber }: Stay): string {
  const id = idNumber && `${idType ?? 'ID'} ${idNumber}`;
  return joinFacts(guestPhone, id) || 'No contact details';
}

export function StayCard({ session, stay, detail, update, onChange }: StayCardProps) {
  // Until the detail has loaded, the stay counts as neither refunded nor overdue, and the badge
  // shows "…" in place of the nights.
  const { charges, refunded = 0 } = detail ?? {};
  const overdueMs = charges?.overdueMs ?? 0;
  const isOverdue = overdueMs > 0;
  /** Where taps that are still being saved move the check-out. The next one counts from there. */
  const [movedTo, setMovedTo] = useState<number | null>(null);
  // Moves the check-out by a step that is given as a function, because a night is not a fixed
  // number of milliseconds. The two extend buttons stay enabled during a save, unlike the Change
  // button and the switch, so quick taps have to add up here.
  async function extend(later: (time: number) => number, message: string): Promise<void> {
    // With a check-out at 12:00, the first "+1 hour" asks for 13:00. A second tap during that save
    // starts from 13:00 and asks for 14:00, although `stay` may still say 12:00. An open-ended
    // stay has no check-out, so it counts from now.
    const checkOutAt = later(movedTo ?? stay.checkOutAt ?? Date.now());
    // Set before the wait, otherwise the next tap would start from the old check-out and repeat
    // the same hour.
    setMovedTo(checkOutAt);
    await update.run({ checkOutAt }, message);
    // Cleared only by the tap that set the current value. In the example, the end of the 13:00
    // save leaves 14:00 in place; once that one ends too, the next tap counts from `stay` again.
    setMovedTo((now) => (now === checkOutAt ? null : now));
  }
  // `as const` keeps the size as the literal 'sm', which would otherwise widen to a plain string
  // when spread into the buttons.
  const button = { size: 'sm', className: 'flex-auto px-0!' } as const;

  return (
    <Panel
      dense
      title="Stay"
      className={cx(isOverdue && 'border-warn!')}
      aside={
        isOverdue ? (
          <Badge tone="warn" icon="clock">
            Past check-out by {overdueLabel(overdueMs)}
          </Badge>
        ) : (
          <Badge tone="muted" className="bg-surface">
            {charges ? plural(charges.nights, 'night') : '…'}
          </Badge>
        )
      }
    >
      <div data-selectable className="wrap-anywhere">
        <p className="text-base leading-snug font-bold">{stay.guestName ?? 'Guest'}</p>
        <p className="text-xs text-muted">{contactLine(stay)}</p>
      </div>
      <dl className="grid grid-cols-2 gap-2 text-xs">
        <Fact label="Checked in" value={when(session.openedAt)} />
        <Fact
          label="Check-out"
          value={<span className={cx(isOverdue && 'text-warn')}>{when(stay.checkOutAt)}</span>}
        />
        <Fact label="Guests" value={`${session.guests} (room sleeps ${stay.baseGuests})`} />
        <Fact label="Per night" value={money(stay.rate)} />
      </dl>
      <fieldset className="min-w-0">
        <legend className="caption mb-1.5 text-muted">Extend the stay</legend>
        <div className="flex gap-1.5">
          <Button
            {...button}
            onClick={() => extend((time) => time + HOUR_MS, 'Check-out moved an hour later.')}
          >
            +1 hour
          </Button>
          <Button {...button} onClick={() => extend(nextDay, 'Stay extended by a night.')}>
            +1 night
          </Button>
          <Button {...button} icon="pencil" disabled={update.busy} onClick={onChange}>
            Change
          </Button>
        </div>
      </fieldset>
      {refunded > 0 && (
        <p className="text-xs font-semibold text-warn">
          {money(refunded)} was refunded. Refunded nights are not billed again: if the guests stay
          them after all, add them by hand.
        </p>
      )}
      <Switch
        label="Charge late hours automatically"
        hint={
          stay.hourlyRate > 0
            ? `${money(stay.hourlyRate)} for each hour past check-out, after 15 minutes.`
            : 'This room has no hourly price, so nothing is added. Set one under Change.'
        }
        checked={stay.autoLate}
        disabled={update.busy}
        onChange={(autoLate) =>
          update.run(
            { autoLate },
            autoLate ? 'Late hours will be charged.' : 'Late hours will not be charged.',
          )
        }
      />
    </Panel>
  );
}
