// Members: the shop's known customers.
import type { Customer, CustomerInput, MemberTier } from '@shared/routes/customers';
import { trimmed } from '@shared/values';
import { sql, transaction } from '../../database/sql';
import { containing } from '../catalogue/search';
import { audit } from '../core/audit';
import { id as newId } from '../core/credentials';

const COLUMNS =
  'id, name, phone, email, points, tier, total_spend AS totalSpend, created_at AS createdAt';

const TIERS: readonly string[] = ['standard', 'silver', 'gold'] satisfies MemberTier[];

/** Below this a number is too short to tell one member from another. */
const PHONE_DIGITS = 6;

const EMAIL = /^[^\s@]+@[^\s@]+\.[^\s@]+$/;

const digits = (text: string): string => text.replace(/\D/g, '');

/** Text cut to its length, or null when there is none. */
const cleanText = (value: unknown, longest: number): string | null =>
  trimmed(value).slice(0, longest) || null;

const toCustomer = (row: Customer): Customer => ({
  ...row,
  tier: TIERS.includes(row.tier) ? row.tier : 'standard',
});

/** Members whose name or phone contains the text, best customers first; without a text, all of them. */
export function searchCustomers(query: unknown, limit: number): Customer[] {
  const text = trimmed(query);
  const number = digits(text);
  return sql<Customer>(
    `SELECT ${COLUMNS} FROM customers
     WHERE name LIKE ? ESCAPE '\\'
       OR (? <> '' AND replace(replace(replace(phone, ' ', ''), '-', ''), '+', '') LIKE ?)
     ORDER BY total_spend DESC, name LIMIT ?`,
  )
    .all(containing(text), number, containing(number), limit)
    .map(toCustomer);
}

/** The member with these very digits, however the number was written. */
function findByPhone(phone: string): Customer | undefined {
  const number = digits(phone);
  if (number.length < PHONE_DIGITS) return undefined;
  // SQL narrows the members down to those with these digits in this order.
  return sql<Customer>(`SELECT ${COLUMNS} FROM customers WHERE phone LIKE ? ORDER BY created_at`)
    .all(`%${[...number].join('%')}%`)
    .find((member) => digits(member.phone ?? '') === number);
}

export function createCustomer(input: CustomerInput, userId: string): Customer {
  const name = cleanText(input.name, 80);
  if (!name || name.length < 2) throw new Error('A member needs a name.');
  const phone = cleanText(input.phone, 20);
  const email = cleanText(input.email, 120)?.toLowerCase() ?? null;
  if (email && !EMAIL.test(email)) throw new Error('That email address does not look right.');

  const known = phone && findByPhone(phone);
  if (known) return toCustomer(known);
  const member: Customer = {
    id: newId(),
    name,
    phone,
    email,
    points: 0,
    tier: 'standard',
    totalSpend: 0,
    createdAt: Date.now(),
  };
  transaction(() => {
    sql('INSERT INTO customers (id, name, phone, email, created_at) VALUES (?, ?, ?, ?, ?)').run(
      member.id,
      name,
      phone,
      email,
      member.createdAt,
    );
    audit(userId, 'customer.created', 'customer', member.id, { name });
  });
  return member;
}
