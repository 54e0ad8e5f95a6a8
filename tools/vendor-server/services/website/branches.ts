// Each branch's details for online invoices, and the payment methods its website may record.
import type { ApiBranch, ApiBranchInput } from '@shared/routes/website';
import { listOf } from '@shared/values';
import type { VendorDb } from '../../db';
import { HttpError, textField } from '../../http';
import type { ShopContext } from '../../router';
import { digest } from '../../secrets';
import { getShopDocument } from '../pulse';
import { getStaff } from '../staff';

/**
 * Invoice details are stored per branch and laid over defaults from the shop's settings.
 * listBranches puts a fixed main branch before those the tills have synced, and saveBranch finds
 * its branch in that same list before it writes. Names and ids are not stored here but worked out
 * on each read, so a renamed branch shows its new name at once.
 */
export const BRANCH_TABLES = `
  CREATE TABLE IF NOT EXISTS api_branches (
    shop_id TEXT NOT NULL REFERENCES shops ON DELETE CASCADE, branch_id TEXT NOT NULL,
    json TEXT NOT NULL, PRIMARY KEY (shop_id, branch_id));`;

export const PAYMENT_METHODS = [
  { id: 'card', name: 'Card' },
  { id: 'cash', name: 'Cash' },
  { id: 'paypal', name: 'PayPal' },
  { id: 'upi', name: 'UPI' },
];

const MAIN_BRANCH = 'primary';

/** The main branch first. Until the owner saves a branch's details, it has the shop's own. */
export function listBranches(db: VendorDb, shopId: string): ApiBranch[] {
  const settings = getShopDocument(db, shopId, 'settings') ?? {};
  // A synced branch with the main branch's id would otherwise be listed twice.
  const others = getStaff(db, shopId).branches.filter(({ id }) => id !== MAIN_BRANCH);
  const main = { id: MAIN_BRANCH, name: textField(settings.branchName) || 'Main branch' };
  return [main, ...others].map(({ id, name }) => {
    const saved = db.get<{ json: string }>(
      'SELECT json FROM api_branches WHERE shop_id = ? AND branch_id = ?',
      shopId,
      textField(id),
    );
    // The saved details are spread last and so win over the defaults. The public id is a digest of
    // shop and branch together, which tells the "primary" of one shop from that of another.
    return {
      id: `br_${digest(`${shopId}/${id}`).slice(0, 12)}`,
      branchId: textField(id),
      name: textField(name),
      timezone: new Intl.DateTimeFormat().resolvedOptions().timeZone,
      address: textField(settings.address),
      phone: textField(settings.phone),
      email: '',
      abn: '',
      gstRegistered: false,
      paymentMethods: PAYMENT_METHODS.map((method) => method.id),
      ...(saved && JSON.parse(saved.json)),
    };
  });
}

function readTimeZone(value: unknown): string {
  const timeZone = textField(value);
  try {
    // Built only for its check: the constructor throws a RangeError for a zone it does not know.
    new Intl.DateTimeFormat('en', { timeZone });
  } catch {
    throw new HttpError(400, 'Enter a time zone such as Australia/Sydney.');
  }
  return timeZone;
}

export function saveBranch({ db, shop, body }: ShopContext): undefined {
  // Matches the till's own `branchId`, not the public id that starts with "br_".
  const branch = listBranches(db, shop.id).find(({ branchId }) => branchId === body.branchId);
  if (!branch) throw new HttpError(404, 'That branch no longer exists.');
  const chosen = listOf(body.paymentMethods);
  // These details replace the saved ones as a whole. Filtering the known methods, not the
  // request's list, drops unknown and repeated ids and fixes the order: "upi", "cheque", "card"
  // becomes "card", "upi".
  const details: Omit<ApiBranchInput, 'branchId'> = {
    timezone: readTimeZone(body.timezone),
    address: textField(body.address),
    phone: textField(body.phone),
    email: textField(body.email),
    abn: textField(body.abn),
    gstRegistered: body.gstRegistered === true,
    paymentMethods: PAYMENT_METHODS.map(({ id }) => id).filter((id) => chosen.includes(id)),
  };
  // Checked after the filter, so a request that names only unknown methods fails too.
  if (details.paymentMethods.length === 0) throw new HttpError(400, 'Choose a payment method.');
  db.run(
    'INSERT INTO api_branches VALUES (?, ?, ?) ON CONFLICT DO UPDATE SET json = excluded.json',
    ...[shop.id, branch.branchId, JSON.stringify(details)],
  );
}
