// The currencies a till can trade in.

export interface Currency {
  /** ISO 4217 letters. */
  code: string;
  /**
   * The English name; for the codes in `OTHERS` it comes from `Intl.DisplayNames`.
   */
  label: string;
  /** Prefixed to amounts as is, including any trailing space. */
  symbol: string;
  /** The ISO 4217 number sent to card terminals. */
  numeric: string;
}

/**
 * These stand first in `CURRENCIES`, in the order written here. A symbol made only of letters ends
 * in a space, so 12.50 reads "Rs 12.50" but "$12.50". Symbols are not unique: "Rs " serves LKR,
 * PKR and NPR, and "¥" both JPY and CNY, so identify a currency by its code. `numeric` has to stay
 * a string, because AUD's "036" would lose its zero as a number.
 */
const COMMON: readonly Currency[] = [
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

/** Those of the other countries, by letters and number. Their symbol is the code: "KZT 12.50". */
const OTHERS = `
  AFN 971, ALL 008, AMD 051, AOA 973, AZN 944, BAM 977, BBD 052, BHD 048, BIF 108, BND 096,
  BOB 068, BSD 044, BTN 064, BWP 072, BYN 933, BZD 084, CDF 976, CLP 152, COP 170, CRC 188,
  CUP 192, CVE 132, DJF 262, DOP 214, DZD 012, ERN 232, ETB 230, FJD 242, GEL 981, GHS 936,
  GMD 270, GNF 324, GTQ 320, GYD 328, HNL 340, HTG 332, HUF 348, IQD 368, IRR 364, ISK 352,
  JMD 388, JOD 400, KGS 417, KHR 116, KMF 174, KPW 408, KWD 414, KZT 398, LAK 418, LBP 422,
  LRD 430, LSL 426, LYD 434, MAD 504, MDL 498, MGA 969, MKD 807, MMK 104, MNT 496, MOP 446,
  MRU 929, MUR 480, MWK 454, MZN 943, NAD 516, NIO 558, OMR 512, PAB 590, PEN 604, PGK 598,
  PYG 600, RON 946, RSD 941, RWF 646, SBD 090, SCR 690, SDG 938, SLE 925, SOS 706, SRD 968,
  SSP 728, STN 930, SYP 760, SZL 748, TJS 972, TMT 934, TND 788, TOP 776, TTD 780, TWD 901,
  TZS 834, UAH 980, UGX 800, UYU 858, UZS 860, VES 928, VUV 548, WST 882, XAF 950, XCD 951,
  XOF 952, YER 886, ZMW 967, ZWG 924
`;

/**
 * Where the runtime knows no name for a currency, `of` gives back the code by default, so the
 * label is then the code itself.
 */
const NAMES = new Intl.DisplayNames('en', { type: 'currency' });

/**
 * The pattern takes three capitals, a space and three digits: "AFN 971" becomes the code "AFN",
 * the number "971" and the symbol "AFN ". Text in any other shape is passed over without an error,
 * so a mistyped entry simply goes missing. Only these parsed entries are sorted, by label. A code
 * belongs in one of the two lists, not both; otherwise it would appear twice among the options,
 * and a lookup would return the entry from `COMMON`.
 */
export const CURRENCIES: readonly Currency[] = [
  ...COMMON,
  ...Array.from(OTHERS.matchAll(/([A-Z]{3}) (\d{3})/g), ([, code = '', numeric = '']) => ({
    code,
    label: NAMES.of(code) ?? code,
    symbol: `${code} `,
    numeric,
  })).sort((a, b) => a.label.localeCompare(b.label, 'en')),
];

export function currencyOptions(): { value: string; label: string }[] {
  // Trimming removes the space meant for amounts, so LKR reads "Sri Lankan Rupee (Rs)", while KZT
  // shows its code in the brackets. `|| code` covers a symbol that is blank once trimmed.
  return CURRENCIES.map(({ code, label, symbol }) => ({
    value: code,
    label: `${label} (${symbol.trim() || code})`,
  }));
}

/**
 * Returns undefined for an unknown or empty code, which the caller has to handle.
 */
export function findCurrency(code: string): Currency | undefined {
  // The table holds capitals only, so "usd" finds USD; spaces are not trimmed, so " usd" finds
  // nothing.
  const wanted = code.toUpperCase();
  return CURRENCIES.find((currency) => currency.code === wanted);
}
