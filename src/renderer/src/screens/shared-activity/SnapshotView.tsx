// One copy of a conflicting record. What the other copy doesn't share is highlighted.
import type { LiveChange, LiveRow } from '@shared/routes/live';
import { cx } from '../../ui';
import { checklistEntries, ownRow, spaced } from './records';

/**
 * The order here is the order on screen, and a column that isn't listed isn't shown.
 */
const LABELS = {
  order_no: 'Bill',
  name: 'Name',
  code: 'Room / table',
  status: 'Status',
  guest_name: 'Guest',
  customer_name: 'Customer',
  guests: 'Guests',
  subtotal: 'Subtotal',
  discount: 'Discount',
  tax: 'Tax',
  tip: 'Tip',
  service_charge: 'Service charge',
  total: 'Total',
  paid: 'Paid',
  note: 'Notes',
  priority: 'Priority',
  kind: 'Task',
  description: 'Item',
  location: 'Stored at',
  claimant: 'Collected by',
  points: 'Points',
  total_spend: 'Total spend',
  phone: 'Phone',
  email: 'Email',
  booking_name: 'Booked for',
};

const DIFFERENT = 'bg-warn-soft font-semibold';

/**
 * The heading is optional because kitchen lines name themselves; the view then uses "kitchen" as
 * the key.
 */
interface Section {
  heading?: string;
  /** Each line's text by a key that is the same in both copies only if the line is. */
  lines: Map<string, string>;
}

/**
 * Quantity, total and voiding are part of the text, so a change in any of them makes the line
 * count as different.
 */
const itemText = (item: LiveRow) =>
  `${item.qty} x ${item.name} - ${item.line_total}${item.voided ? ' (voided)' : ''}`;

const paymentText = ({ method, amount, status, reference }: LiveRow) =>
  `${method} - ${amount} (${status})${reference ? ` / ${reference}` : ''}`;

const eventText = ({ actor_name, action, note }: LiveRow) =>
  `${actor_name}: ${action}${note ? ` - ${note}` : ''}`;

/**
 * Two payments reading "card - 100 (captured)" with ids a and b get the keys "a/card - 100
 * (captured)" and "b/card - 100 (captured)", so both stay in the Map and each is highlighted if
 * the other copy lacks it. No rows give no section, and so no bare heading.
 */
function rowsSection(
  rows: LiveRow[] = [],
  text: (row: LiveRow) => string,
  heading?: string,
): Section[] {
  // The id tells apart two payments that read the same, which matters most when money was taken twice.
  const lines = new Map(rows.map((row) => [`${row.id}/${text(row)}`, text(row)]));
  return rows.length > 0 ? [{ heading, lines }] : [];
}

/**
 * Checks have no id, so the text itself is the key. A check done in one copy only reads "Done: …"
 * there and "Pending: …" in the other, and is highlighted in both.
 */
function checklistSection(json: unknown): Section[] {
  if (typeof json !== 'string') return [];
  const texts = checklistEntries(json).map(
    ([name, done]) => `${done ? 'Done' : 'Pending'}: ${name}`,
  );
  return [{ heading: 'Checklist', lines: new Map(texts.map((text) => [text, text])) }];
}

/**
 * Both copies must pass through this same function, since the comparison works only if equal lines
 * get equal keys.
 */
const sectionsOf = (change: LiveChange): Section[] => [
  ...rowsSection(change.rows.order_items, itemText, 'Items'),
  ...rowsSection(change.rows.payments, paymentText, 'Payments'),
  ...rowsSection(change.rows.kitchen_tickets, ({ state }) => `Kitchen: ${spaced(state)}`),
  ...checklistSection(ownRow(change)?.checklist),
  ...rowsSection(change.rows.housekeeping_events, eventText, 'History'),
];

/**
 * Fields are compared by column and lines by key. A copy without its own row shows only that it
 * was removed.
 */
export function SnapshotView({ change, other }: { change: LiveChange; other: LiveChange }) {
  const row = ownRow(change);
  if (!row) return <p className="px-2 font-semibold text-danger">Removed from this copy.</p>;
  // If the other copy lost the record, the row is compared with itself, so no field is
  // highlighted. Marking every one would tell the manager nothing.
  const otherRow = ownRow(other) ?? row;
  // The keys of all sections go into one set, so a line is looked up without knowing its section.
  const otherLines = new Set(sectionsOf(other).flatMap(({ lines }) => [...lines.keys()]));
  // Null, missing and empty values are hidden, but 0 stays: a tip of 0 is shown beside a tip of 5
  // in the other copy.
  const fields = Object.entries(LABELS).filter(([column]) => (row[column] ?? '') !== '');

  return (
    <div className="grid gap-3 text-sm wrap-anywhere">
      <dl className="grid gap-px">
        {fields.map(([column, label]) => (
          <div
            key={column}
            className={cx(
              'flex justify-between gap-4 rounded px-2 py-1',
              row[column] !== otherRow[column] && DIFFERENT,
            )}
          >
            <dt className="shrink-0 text-muted">{label}</dt>
            <dd className="min-w-0 text-right">{spaced(row[column])}</dd>
          </div>
        ))}
      </dl>
      {sectionsOf(change).map(({ heading, lines }) => (
        <div key={heading ?? 'kitchen'} className="grid gap-px">
          {heading && <h3 className="px-2 pb-1 caption text-muted">{heading}</h3>}
          {[...lines].map(([key, text]) => (
            <p key={key} className={cx('rounded px-2 py-1', !otherLines.has(key) && DIFFERENT)}>
              {text}
            </p>
          ))}
        </div>
      ))}
    </div>
  );
}
