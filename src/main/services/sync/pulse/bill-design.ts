// Keeps the bill design the same on all tills: a design saved here overwrites the shared one.
import { normalizeTemplate } from '@shared/receipt/template';
import { isRecord, isSameJson } from '@shared/values';
import { sql, transaction } from '../../../database/sql';
import { getDb } from '../../../database/store';
import { singleFlight } from '../../core/background';
import { pinBusiness } from '../../core/pin-business';
import { readStored, writeStored } from '../../core/settings';
import { DESIGN_PENDING_KEY } from '../../documents/design';
import { serverRequest } from '../../vendor/requests';

const localState = () => ({
  template: readStored('receiptTemplate'),
  overwrite: readStored(DESIGN_PENDING_KEY) !== undefined,
});

/** Throws when the server can't be reached; a design saved here then stays pending. */
export const syncBillDesign = singleFlight(async (): Promise<void> => {
  const business = pinBusiness();
  const sent = localState();
  const { template } = await serverRequest('/v1/shop/bill-design', sent);
  if (!business.isOpen() || !isSameJson(sent, localState()) || !isRecord(template)) return;
  const shared = normalizeTemplate(template);
  transaction(() => {
    if (!isSameJson(shared, sent.template)) writeStored('receiptTemplate', shared);
    sql('DELETE FROM settings WHERE key = ?').run(DESIGN_PENDING_KEY);
  });
}, getDb);
