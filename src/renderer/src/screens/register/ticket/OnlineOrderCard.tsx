// The booking behind a website order on the ticket, as the vendor server holds it.
import { isOnlineOrder } from '@shared/orders';
import { trimmed } from '@shared/values';
import { useCart } from '../../../features/cart/cart';
import { api } from '../../../lib/api';
import { dateTime, toTimestamp } from '../../../lib/format';
import { useLoad } from '../../../state';
import { Icon } from '../../../ui';

const joined = (separator: string, ...parts: unknown[]) =>
  parts.map(trimmed).filter(Boolean).join(separator);

const workTime = (text: string | undefined) => text && dateTime(toTimestamp(text));

export function OnlineOrderCard() {
  const orderId = useCart((cart) => cart.orderId);
  return isOnlineOrder(orderId) && <Booking key={orderId} orderId={orderId} />;
}

function Booking({ orderId }: { orderId: string }) {
  const note = useCart((cart) => cart.note);
  const { data: details } = useLoad(() => api.orders.onlineDetails(orderId), []);
  if (!details) return null;

  const { vehicle, work } = details;
  const car = joined(' ', vehicle?.make, vehicle?.model);
  const facts = Object.entries({
    Booking: details.externalId,
    'Car type': vehicle?.category,
    Car: car,
    Colour: vehicle?.colour,
    Plate: vehicle?.plate,
    'Work started': workTime(work?.startedAt),
    'Work completed': workTime(work?.completedAt),
    Contact: details.customerPhone,
    'Invoice to': details.invoiceSendTo || details.customerEmail,
  }).filter(([, value]) => trimmed(value));

  return (
    <details className="group mx-4 my-1 shrink-0 rounded-field border border-info/25 bg-info-soft text-xs">
      <summary className="control flex min-h-10 cursor-pointer items-center gap-2 rounded-field px-3 font-semibold text-info">
        <Icon name="globe" size={15} />
        <span className="min-w-0 flex-1 truncate">
          {joined(' · ', 'Website booking', vehicle?.category, car, vehicle?.plate)}
        </span>
        <Icon name="chevronDown" size={15} className="group-open:rotate-180" />
      </summary>
      <div
        // biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard must be able to scroll a long booking.
        tabIndex={0}
        className="max-h-36 overflow-y-auto rounded-field -outline-offset-2 outline-brand focus-visible:outline-2 px-3 pb-2.5 wrap-anywhere low:max-h-24"
      >
        <dl className="grid gap-1">
          {facts.map(([label, value]) => (
            <div key={label} className="flex justify-between gap-4">
              <dt className="shrink-0 text-muted">{label}</dt>
              <dd className="text-right font-semibold">{trimmed(value)}</dd>
            </div>
          ))}
        </dl>
        {note && <p className="mt-2 border-t border-info/25 pt-2 whitespace-pre-line">{note}</p>}
      </div>
    </details>
  );
}
