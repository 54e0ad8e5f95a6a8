// The currencies a till can trade in.

export interface Currency {
  /** ISO 4217 letters. */
  code: string;
  label: string;
  /** Prefixed to amounts as is, including any trailing space. */
  symbol: string;
  /** The ISO 4217 number sent to card terminals. */
  numeric: string;
}

export const CURRENCIES: readonly Currency[] = [
  { code: 'LKR', label: 'Sri Lankan Rupee', symbol: 'Rs ', numeric: '144' },
  { code: 'USD', label: 'US Dollar', symbol: '$', numeric: '840' },
  { code: 'EUR', label: 'Euro', symbol: '€', numeric: '978' },
  { code: 'GBP', label: 'British Pound', symbol: '£', numeric: '826' },
  { code: 'INR', label: 'Indian Rupee', symbol: '₹', numeric: '356' },
  { code: 'AUD', label: 'Australian Dollar', symbol: 'A$', numeric: '036' },
  { code: 'CAD', label: 'Canadian Dollar', symbol: 'C$', numeric: '124' },
  { code: 'NZD', label: 'New Zealand Dollar', symbol: 'NZ$', numeric: '554' },
  { code: 'SGD', label: 'Singapore Dollar', symbol: 'S$', numeric: '702' },
  { code: 'MYR', label: 'Malaysian Ringgit', symbol: 'RM ', numeric: '458' },
  { code: 'AED', label: 'UAE Dirham', symbol: 'AED ', numeric: '784' },
  { code: 'SAR', label: 'Saudi Riyal', symbol: 'SAR ', numeric: '682' },
  { code: 'QAR', label: 'Qatari Riyal', symbol: 'QAR ', numeric: '634' },
  { code: 'PKR', label: 'Pakistani Rupee', symbol: 'Rs ', numeric: '586' },
  { code: 'BDT', label: 'Bangladeshi Taka', symbol: '৳', numeric: '050' },
  { code: 'NPR', label: 'Nepalese Rupee', symbol: 'Rs ', numeric: '524' },
  { code: 'MVR', label: 'Maldivian Rufiyaa', symbol: 'MVR ', numeric: '462' },
  { code: 'THB', label: 'Thai Baht', symbol: '฿', numeric: '764' },
  { code: 'IDR', label: 'Indonesian Rupiah', symbol: 'Rp ', numeric: '360' },
  { code: 'PHP', label: 'Philippine Peso', symbol: '₱', numeric: '608' },
  { code: 'VND', label: 'Vietnamese Dong', symbol: '₫', numeric: '704' },
  { code: 'JPY', label: 'Japanese Yen', symbol: '¥', numeric: '392' },
  { code: 'CNY', label: 'Chinese Yuan', symbol: '¥', numeric: '156' },
  { code: 'HKD', label: 'Hong Kong Dollar', symbol: 'HK$', numeric: '344' },
  { code: 'KRW', label: 'South Korean Won', symbol: '₩', numeric: '410' },
  { code: 'ZAR', label: 'South African Rand', symbol: 'R ', numeric: '710' },
  { code: 'KES', label: 'Kenyan Shilling', symbol: 'KSh ', numeric: '404' },
  { code: 'NGN', label: 'Nigerian Naira', symbol: '₦', numeric: '566' },
  { code: 'EGP', label: 'Egyptian Pound', symbol: 'E£', numeric: '818' },
  { code: 'TRY', label: 'Turkish Lira', symbol: '₺', numeric: '949' },
  { code: 'CHF', label: 'Swiss Franc', symbol: 'CHF ', numeric: '756' },
  { code: 'SEK', label: 'Swedish Krona', symbol: 'kr ', numeric: '752' },
  { code: 'NOK', label: 'Norwegian Krone', symbol: 'kr ', numeric: '578' },
  { code: 'DKK', label: 'Danish Krone', symbol: 'kr ', numeric: '208' },
  { code: 'PLN', label: 'Polish Zloty', symbol: 'zł ', numeric: '985' },
  { code: 'CZK', label: 'Czech Koruna', symbol: 'Kč ', numeric: '203' },
  { code: 'BRL', label: 'Brazilian Real', symbol: 'R$', numeric: '986' },
  { code: 'MXN', label: 'Mexican Peso', symbol: 'MX$', numeric: '484' },
  { code: 'ARS', label: 'Argentine Peso', symbol: 'AR$', numeric: '032' },
  { code: 'ILS', label: 'Israeli Shekel', symbol: '₪', numeric: '376' },
  { code: 'RUB', label: 'Russian Ruble', symbol: '₽', numeric: '643' },
];

export function currencyOptions(): { value: string; label: string }[] {
  return CURRENCIES.map(({ code, label, symbol }) => ({
    value: code,
    label: `${label} (${symbol.trim() || code})`,
  }));
}

export function findCurrency(code: string): Currency | undefined {
  const wanted = code.toUpperCase();
  return CURRENCIES.find((currency) => currency.code === wanted);
}
