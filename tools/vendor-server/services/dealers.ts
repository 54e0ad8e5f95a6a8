// The dealers who supply tills, and each business's link to one.
import type { DealerDetails } from '@shared/routes/vendor';
import { announce } from '../console';
import type { VendorDb } from '../db';
import { HttpError, textField } from '../http';
import { type Service, type ShopContext, shopRoute } from '../router';

const PRACTICE_CODE = 'PRACTICE';

/**
 * The code column compares without regard to case, so "practice" finds PRACTICE.
 */
const getDealer = (db: VendorDb, code: unknown): DealerDetails | undefined =>
  db.get('SELECT * FROM dealers WHERE code = ?', textField(code));

const getLinked = ({ db, shop }: ShopContext): DealerDetails | undefined =>
  db.get(
    'SELECT dealers.* FROM dealers JOIN shops ON code = dealer_code WHERE shops.id = ?',
    shop.id,
  );

/**
 * Serves as the whole preview route and as the first step of link, so both answer an unknown code
 * with the same 404.
 */
function requireDealer({ db, body }: ShopContext): DealerDetails {
  const dealer = getDealer(db, body.code);
  if (!dealer) throw new HttpError(404, 'No dealer has this code. Check it and try again.');
  return dealer;
}

function link(context: ShopContext): DealerDetails {
  const dealer = requireDealer(context);
  // A business without a dealer falls back to the requested one, so the ids match and the link
  // goes ahead. Linking the same dealer again also passes; a business linked to dealer 1 that asks
  // for dealer 2 gets the 409.
  if ((getLinked(context) ?? dealer).id !== dealer.id) {
    throw new HttpError(409, 'This business is already linked to another dealer.');
  }
  // Stores the code as the dealers table spells it, not as it was typed, since getLinked joins on
  // it.
  context.db.run('UPDATE shops SET dealer_code = ? WHERE id = ?', dealer.code, context.shop.id);
  return dealer;
}

/**
 * The script can run again on an existing database: the practice dealer has a fixed id and code,
 * so a second insert conflicts and does nothing.
 */
export const dealers: Service = {
  tables: `
    CREATE TABLE IF NOT EXISTS dealers (
      id INTEGER PRIMARY KEY, code TEXT NOT NULL UNIQUE COLLATE NOCASE, name TEXT NOT NULL,
      company_name TEXT, company_address TEXT, country TEXT, phone TEXT, email TEXT,
      website_url TEXT, logo_path TEXT);
    INSERT INTO dealers VALUES (1, '${PRACTICE_CODE}', 'Dana Reyes', 'Practice Till Supplies',
      '12 Market Street, Sydney', 'AU', '+61 2 5550 0142', 'dana@dealer.example',
      'https://dealer.example', NULL) ON CONFLICT DO NOTHING;`,
  routes: [
    shopRoute('POST /v1/dealer/get', (context) => {
      // An unlinked business gets an empty object instead of an error, and the console shows a
      // code that it can link with.
      const dealer = getLinked(context);
      if (!dealer) announce(`Practice dealer code: ${PRACTICE_CODE}`);
      return dealer ?? {};
    }),
    shopRoute('POST /v1/dealer/preview', requireDealer),
    shopRoute('POST /v1/dealer/link', link),
  ],
};
