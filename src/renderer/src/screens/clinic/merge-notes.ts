// Unites what was typed on a visit here with what another screen has saved since.
import type { GivenItem, PrescriptionLine } from '@shared/routes/clinic';

/** The text as it is `now`, with what was typed here (`own`) over what it was `before`. */
export const mergeText = (now = '', before = now, own = now): string =>
  now === before.trim() || own.includes(now) ? own : [now, own].filter(Boolean).join('; ');

type Line = Partial<GivenItem & PrescriptionLine>;

/** What was typed. The server trims it, and adds fields of its own. */
const contentOf = ({ productId, name, qty, dose, frequency, days }: Line): string =>
  [productId, name, qty, dose, frequency, days].map((value) => `${value ?? ''}`.trim()).join('\n');

/** Leaves out one match for each of the others: the same item may be given twice. */
const without = <L extends Line>(lines: readonly L[], others: readonly L[]): L[] =>
  others.reduce(
    (rest, other) => {
      const at = rest.findIndex((line) => contentOf(line) === contentOf(other));
      return at === -1 ? rest : rest.toSpliced(at, 1);
    },
    [...lines],
  );

/** As `mergeText`, for the given items or the prescription. `author` is who works here. */
export function mergeLines<L extends Line>(
  author: string | undefined,
  now: L[],
  before: L[] = now,
  own: L[] = now,
): L[] {
  const arrived = without(now, before);
  if (arrived.length === 0 && now.length === before.length) return own;
  // The author's own lines arrive when only the response to their save was lost.
  const saved = arrived.filter(({ by = author }) => by === author);
  const added = without(without(own, before), saved);
  return [...without(now, without(before, own)), ...added];
}
