// Tells a manager what settling a conflict will do, before it is done.
import { describeGivenBack } from '@shared/given-back';
import type { LiveConflict } from '@shared/routes/live';
import { settleBill } from '@shared/settle-bill';
import { money } from '../../lib/format';
import type { ConfirmRequest } from '../../state/dialogs';

export function settleQuestion({ local, remote }: LiveConflict): ConfirmRequest {
  const bill = settleBill(local, remote);
  const isShared = !bill?.keepsLocal;
  const back = describeGivenBack(bill?.toGiveBack ?? [], money);
  const collect = describeGivenBack(bill?.toCollect ?? [], money);
  const other = isShared ? 'this till' : 'the shared copy';
  const facts = [
    isShared
      ? "The shared copy takes the place of this till's, which is archived."
      : "This till's bill stays, because it is further on.",
    bill?.added.length && `It also gets the payments and refunds that only ${other} has.`,
    bill?.isSoldTwice && 'Both tills took its goods off stock, so correct the stock afterwards.',
    back && `Give back ${back}.`,
    collect && `Collect ${collect} again: it was given back when the bill was voided.`,
  ];
  return {
    title: isShared ? 'Use the shared version?' : "Keep this till's bill?",
    message: facts.filter(Boolean).join(' '),
    confirmLabel: isShared ? 'Archive local copy and use shared' : 'Keep this bill',
  };
}
