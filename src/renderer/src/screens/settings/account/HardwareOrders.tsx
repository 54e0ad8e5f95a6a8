// The hardware that the shop bought from the vendor, and where each delivery is.
import { LOCALE } from '@shared/locale';
import type { HardwareDelivery, HardwareOrder } from '@shared/routes/vendor';
import { api } from '../../../lib/api';
import { formatDay } from '../../../lib/format';
import { useAction, useLoad } from '../../../state';
import { Button, cx, Fact, Fold, Notice, SettingsCard } from '../../../ui';
import { ErrorLine, RETRY } from './parts';

/**
 * Loads the orders and shows each one as a fold, with the first open. The heading prefers the
 * delivery's own label, then a wording for orders that ended without one, then the raw status. An
 * order that has a delivery also gets its steps, facts, carrier link and history inside the fold;
 * these parts are optional, and their empty lists are hidden by style.
 */
const CLOSED: Partial<Record<string, string>> = {
  cancelled: 'Cancelled',
  refunded: 'Refunded',
  failed: 'Payment failed',
};

/**
 * Turns whole cents into a price: 12550 with 'USD' is formatted as 125.50 in that currency. A code
 * such as 'US$' fails the test and gives '125.50 US$', and a missing one gives '125.50', with
 * `trim` removing the space left at the end.
 */
function amountOf({ totalCents, currency }: HardwareOrder): string {
  const amount = totalCents / 100;
  // `Intl` throws for anything but three letters.
  return currency && /^[a-z]{3}$/i.test(currency)
    ? amount.toLocaleString(LOCALE, { style: 'currency', currency })
    : `${amount.toFixed(2)} ${currency ?? ''}`.trim();
}

/** The day as written, whatever time and zone follow it. */
const dayOf = (text: string | null | undefined) => formatDay(text?.slice(0, 10) ?? '');

export function HardwareOrders() {
  const { data, error, loading, reload } = useLoad(api.settings.hardwareOrders, [], RETRY);
  // Missing data gives an empty list too, so the next line looks at `data` itself to tell 'not
  // loaded yet' from 'no orders'.
  const orders = data?.orders ?? [];
  // Either a message or false. False means that there are orders to list, so the markup tests
  // `error` first, then this, and draws the folds last.
  const status = data ? orders.length === 0 && 'No hardware orders yet.' : 'Loading…';
  return (
    <SettingsCard
      icon="truck"
      title="Hardware orders"
      description="POS machines and accessories you bought from Pelluvo, and where each delivery is."
      aside={
        <Button size="sm" icon="refresh" loading={loading} onClick={reload}>
          Refresh
        </Button>
      }
    >
      {error ? (
        <ErrorLine message={error} />
      ) : status ? (
        <p role="status" className="text-sm text-muted">
          {status}
        </p>
      ) : (
        orders.map((order, index) => (
          <Fold
            key={order.id}
            open={index === 0}
            summary={
              <span className="min-w-0">
                <b className="block">
                  #{order.id} · {order.delivery?.label || CLOSED[order.status] || order.status}
                </b>
                <span className="text-xs text-muted">
                  {order.summary} · {amountOf(order)}
                </span>
              </span>
            }
          >
            {order.delivery && <Delivery delivery={order.delivery} />}
          </Fold>
        ))
      )}
    </SettingsCard>
  );
}

/**
 * Keyed by a step's `state`: a filled dot for done, an outline for the current step and a faint
 * outline for what follows. A new state needs an entry here.
 */
const STEP_DOT = {
  done: 'border-brand bg-brand',
  current: 'border-brand',
  next: 'border-muted/50',
};

function Delivery({ delivery }: { delivery: HardwareDelivery }) {
  // When there is an issue, the note of the first history entry is added as its explanation;
  // without history or a note, the general sentence stands alone.
  const { issue, steps, history, trackingUrl, deliveredAt } = delivery;
  // Takes the address as an argument because `trackingUrl` may be missing; the button that passes
  // it is rendered only when there is one.
  const track = useAction((url: string) => api.sys.openExternal(url), {
    failure: 'Could not open the carrier’s page.',
  });
  // One row serves both dates: with `deliveredAt` set it is labelled 'Delivered' and shows that
  // day, otherwise it is 'Estimated delivery' with the estimate. Rows without a value are filtered
  // out, so a delivery that has only a carrier shows a single fact.
  const facts = Object.entries({
    Carrier: delivery.carrier,
    'Tracking number': delivery.trackingNumber,
    [deliveredAt ? 'Delivered' : 'Estimated delivery']: dayOf(
      deliveredAt || delivery.estimatedDelivery,
    ),
  }).filter(([, value]) => value);

  return (
    <>
      {issue && (
        <Notice tone="danger">There is a problem with this delivery. {history?.[0]?.note}</Notice>
      )}
      <ol className="grid gap-1.5 empty:hidden">
        {steps?.map(({ label, state }) => (
          <li
            key={label}
            aria-current={state === 'current' ? 'step' : undefined}
            className={cx(
              'flex items-center gap-2.5',
              state === 'next' ? 'text-muted' : 'font-bold',
            )}
          >
            <span className={cx('size-3 shrink-0 rounded-full border-2', STEP_DOT[state])} />
            {label}
          </li>
        ))}
      </ol>
      <dl className="grid grid-cols-2 gap-x-4 gap-y-2 empty:hidden">
        {facts.map(([label, value]) => (
          <Fact key={label} label={label} value={value ?? ''} />
        ))}
      </dl>
      {trackingUrl && (
        <Button
          size="sm"
          icon="openOutside"
          className="self-start"
          onClick={() => track.run(trackingUrl)}
        >
          Track with the carrier
        </Button>
      )}
      <ul className="grid gap-2 border-t border-line pt-3 wrap-anywhere empty:hidden">
        {history?.map(({ label, location, note, when }) => (
          <li key={`${when} ${label}`}>
            <b>{label}</b>
            {location && ` · ${location}`}
            {note && <p className="text-muted">{note}</p>}
            <p className="text-xs text-muted">{when}</p>
          </li>
        ))}
      </ul>
    </>
  );
}
