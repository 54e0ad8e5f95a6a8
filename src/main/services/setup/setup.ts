// First-time set-up: creates the accounts, the settings and optionally a sample catalogue.
import { type BusinessType, isBusinessType } from '@shared/business';
import type { Settings } from '@shared/routes/settings';
import type { SetupInput, SetupResult } from '@shared/routes/setup';
import type { User } from '@shared/routes/staff';
import { transaction } from '../../database/sql';
import { userCount } from '../accounts/sessions';
import { createUser } from '../accounts/staff';
import { audit } from '../core/audit';
import { getSettings, markOnboarded, setSettings } from '../core/settings';
import { getVendorLink } from '../vendor/link';
import { ensureSession } from '../vendor/session';
import { seedCatalogue } from './seed';

function assertBusinessType(type: unknown): void {
  if (!isBusinessType(type)) throw new Error('That is not a business mode this till knows.');
}

/** Validates names, PINs and roles. Returns the staff without the form's empty rows. */
function validateAccounts({ admin, staff = [] }: SetupInput): NonNullable<SetupInput['staff']> {
  const team = staff.filter(({ name }) => name?.trim());
  const people = [admin, ...team];
  for (const { name, pin } of people) {
    const clean = name?.trim() ?? '';
    if (clean.length < 2) throw new Error('Every account needs a name.');
    if (!/^[0-9]{4}$/.test(pin)) throw new Error(`${clean} needs a 4-digit PIN.`);
  }
  if (new Set(people.map(({ pin }) => pin)).size < people.length) {
    throw new Error('Each person needs their own PIN. Two of them are the same.');
  }
  if (team.some(({ role }) => role !== 'manager' && role !== 'cashier')) {
    throw new Error('Staff are managers or cashiers.');
  }
  return team;
}

export function completeSetup(input: SetupInput): SetupResult {
  if (userCount() > 0) throw new Error('This installation has already been set up.');
  assertBusinessType(input.businessType);
  const people = validateAccounts(input);
  // One transaction, because a till left with accounts but no settings could never be set up again.
  return transaction(() => {
    const { name, pin, email, password } = input.admin;
    const admin = createUser({ name, pin, email, password, role: 'admin', shift: 'Owner' }, null);
    const team = people.map((person) =>
      createUser(
        {
          name: person.name,
          pin: person.pin,
          role: person.role,
          shift: person.role === 'manager' ? 'Manager' : 'Cashier',
        },
        admin.id,
      ),
    );
    setSettings({
      businessType: input.businessType,
      storeName: input.storeName,
      branchName: input.branchName || 'Main Branch',
      currency: input.currency,
      currencySymbol: input.currencySymbol,
      taxRate: input.taxRate,
    });
    markOnboarded();
    const seeded = input.seedDemo
      ? seedCatalogue(input.businessType, admin.id)
      : { categories: 0, products: 0 };
    audit(admin.id, 'setup.completed', 'settings', null, {
      businessType: input.businessType,
      seeded,
      staff: team.length,
    });
    return { admin, team, seeded, settings: getSettings() };
  });
}

export function switchMode(businessType: BusinessType, userId: string): Settings {
  assertBusinessType(businessType);
  const settings = setSettings({ businessType });
  audit(userId, 'setup.mode_switched', 'settings', null, { businessType });
  return settings;
}

/**
 * Throws unless the caller may manage the online account: an owner or admin, anyone before set-up,
 * or a signed-out caller while the till is unlinked or has the owner's online session.
 */
export function ownerOnly({ user }: { user: User | null }): void {
  if (user?.role === 'admin' || user?.role === 'owner' || userCount() === 0) return;
  if (!user && (!getVendorLink().hasKey || ensureSession())) return;
  throw new Error(
    "Only the owner can manage the business's online account. Sign in as the owner first.",
  );
}
