// What doctors and nurses write on a visit.
import type { GivenItem, PrescriptionLine } from '@shared/routes/clinic';
import { isSameJson, listOf, recordOf } from '@shared/values';
import { amountField, HttpError, textField } from '../../http';
import type { ShopContext } from '../../router';
import { assertStatus, requireVisit, saveVisit, type Visit } from './visits';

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

/** The doctor's list, plus whatever the ward recorded after the doctor's page read the visit. */
function mergeGiven(context: ShopContext, visit: Visit): Visit['given'] {
  const { given, givenRevision } = recordOf(context.body.notes);
  const sent = listOf(given).map((value): Visit['given'][number] => {
    const { revision, by } = recordOf(value);
    const fromWard = visit.given.find((item) => item.revision && item.revision === revision);
    // `by` is only taken back from the page for somebody who is already on the list.
    const author = visit.given.find((item) => item.by === by)?.by ?? userName(context);
    return fromWard ?? readGiven(value, author);
  });
  const seen = Number(givenRevision) || 0;
  const unseen = visit.given.filter((item) => (item.revision ?? 0) > seen && !sent.includes(item));
  return [...sent, ...unseen];
}

export function saveNotes(context: ShopContext): Visit {
  const visit = requireVisit(context);
  const notes = recordOf(context.body.notes);
  const given = mergeGiven(context, visit);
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
  const entryId = textField(recordOf(context.body.item).entryId) || undefined;
  if (entryId && visit.given.some((item) => item.entryId === entryId)) return visit;
  assertStatus(visit, 'admitted');
  const revision = visit.givenRevision + 1;
  const item = { ...readGiven(context.body.item, userName(context)), revision, entryId };
  return saveVisit(context, { ...visit, given: [...visit.given, item], givenRevision: revision });
}
