// What doctors and nurses write on a visit.
import type { GivenItem, PrescriptionLine } from '@shared/routes/clinic';
import { isSameJson, listOf, recordOf } from '@shared/values';
import { amountField, HttpError, textField } from '../../http';
import type { ShopContext } from '../../router';
import { assertLatest, assertStatus, requireVisit, saveVisit, type Visit } from './visits';

const userName = ({ body }: ShopContext): string => textField(recordOf(body.user).name);

function readGiven(value: unknown, by: string): GivenItem {
  const item = recordOf(value);
  const name = textField(item.name);
  const qty = amountField(item.qty, 'The quantity');
  if (!name || qty === 0) throw new HttpError(400, 'An item needs a name and a quantity.');
  return {
    productId: textField(item.productId),
    name,
    qty,
    unitPrice: amountField(item.unitPrice, 'The price'),
    taxRate: amountField(item.taxRate, 'The tax rate'),
    dose: textField(item.dose) || undefined,
    by,
    entryId: textField(item.entryId) || undefined,
  };
}

function readPrescription(value: unknown): PrescriptionLine {
  const { name, dose, frequency, days } = recordOf(value);
  return {
    name: textField(name),
    dose: textField(dose) || undefined,
    frequency: textField(frequency) || undefined,
    days: amountField(days, 'The number of days') || undefined,
  };
}

export function saveNotes(context: ShopContext): Visit {
  const visit = requireVisit(context);
  const notes = recordOf(context.body.notes);
  assertLatest(context, visit);
  const given = listOf(notes.given).map((value) => {
    const { by } = recordOf(value);
    // `by` is only taken back from the page for somebody who is already on the list.
    const author = visit.given.find((item) => item.by === by)?.by ?? userName(context);
    return readGiven(value, author);
  });
  // Once the visit is billed its notes can still be corrected, but not what it is charged for.
  if (!isSameJson(given, visit.given)) {
    assertStatus(visit, 'with_doctor', 'admitted', 'to_bill');
  }
  const vitals = Object.entries(recordOf(notes.vitals));
  return saveVisit(context, {
    ...visit,
    complaint: textField(notes.complaint),
    diagnosis: textField(notes.diagnosis),
    notes: textField(notes.notes),
    vitals: Object.fromEntries(vitals.map(([name, value]) => [name, textField(value)])),
    prescription: listOf(notes.prescription).map(readPrescription),
    given,
  });
}

export function addGiven(context: ShopContext): Visit {
  const visit = requireVisit(context);
  const item = readGiven(context.body.item, userName(context));
  if (item.entryId && visit.given.some(({ entryId }) => entryId === item.entryId)) return visit;
  assertStatus(visit, 'admitted');
  return saveVisit(context, { ...visit, given: [...visit.given, item] });
}
