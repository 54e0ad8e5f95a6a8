// WhatsApp's message text, phone numbers and click-to-chat links.
import type { Settings } from '@shared/routes/settings';
import { digitsOf } from '@shared/values';

export const DEFAULT_WHATSAPP_MESSAGE =
  'Hi {customer}, thank you for choosing {shop}. Your invoice {orderNo} for {total} is here: {link}';

const COUNTRY_CODES: Partial<Record<string, string>> = {
  AED: '971',
  AUD: '61',
  BDT: '880',
  CAD: '1',
  GBP: '44',
  INR: '91',
  LKR: '94',
  MYR: '60',
  NPR: '977',
  NZD: '64',
  PKR: '92',
  QAR: '974',
  SAR: '966',
  SGD: '65',
  USD: '1',
  ZAR: '27',
};

const defaultCountryCode = (currency: string): string =>
  COUNTRY_CODES[currency.toUpperCase()] ?? '';

/** The code for local numbers. A saved one holds even when it is empty. */
export const countryCodeOf = (settings: Settings | null): string =>
  settings?.whatsappCountryCode ?? defaultCountryCode(settings?.currency ?? '');

const MAX_LOCAL_DIGITS = 10;

/**
 * The length of a mobile number without its country code, where it is longer than elsewhere or may
 * begin with the digits of that code: in Brazil, China and India.
 */
const MOBILE_DIGITS: Partial<Record<string, number>> = { 55: 11, 86: 11, 91: 10 };

const isLocal = (digits: string, code: string): boolean =>
  digits.length === MOBILE_DIGITS[code] ||
  (digits !== '' && digits.length <= MAX_LOCAL_DIGITS && !digits.startsWith(code));

/** Returns the number in international digits, or "" when it can't be dialled. */
export function whatsappNumber(phone: string, countryCode: string): string {
  const code = digitsOf(countryCode);
  let digits = digitsOf(phone);
  if (phone.trim().startsWith('+')) return digits;
  if (digits.startsWith('00')) return digits.slice(2);
  if (digits.startsWith('0')) digits = code && code + digits.slice(1);
  else if (isLocal(digits, code)) digits = code + digits;
  return digits.length >= 8 && digits.length <= 15 ? digits : '';
}

type Placeholder = 'customer' | 'shop' | 'orderNo' | 'total' | 'link';

export const whatsappText = (
  template: string | undefined,
  values: Partial<Record<Placeholder, string>>,
): string =>
  (template || DEFAULT_WHATSAPP_MESSAGE)
    // A replacer function, because "$1" in "$12.00" would be a pattern in a replacement string.
    .replace(
      /\{(customer|shop|orderNo|total|link)\}/g,
      (_, name: Placeholder) => values[name] ?? '',
    )
    .replace(/\s+,/g, ',')
    .trim();

export const whatsappUrl = (digits: string, text: string): string =>
  `https://wa.me/${digits}?text=${encodeURIComponent(text)}`;
