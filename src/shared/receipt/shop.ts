// The texts that a bill takes from the shop's settings, for printing and for the designer's preview.
import type { Settings } from '../routes/settings';
import { trimmed } from '../values';

export const DEFAULT_RECEIPT_FOOTER = 'Thank you — please come again';

export function shopTexts(settings: Partial<Settings>) {
  const { storeName = '', branchName = '', address = '', phone, taxLabel = 'Tax' } = settings;
  const footer = trimmed(settings.receiptFooter);
  return {
    storeName,
    branchName,
    address,
    // A number stored as plain digits is read back as a number.
    phone: String(phone ?? ''),
    taxLabel,
    currencySymbol: settings.currencySymbol || '$',
    // The default text would only repeat the design's thank-you line.
    shopFooter: footer === DEFAULT_RECEIPT_FOOTER ? '' : footer,
  };
}
