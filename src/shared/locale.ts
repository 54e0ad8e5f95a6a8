/**
 * The computer's language and region for `Intl`, with plain digits and Gregorian dates as on the
 * bills. Names with a count in them, such as room charges, are stored and compared between tills.
 */
export const LOCALE = new Intl.Locale(new Intl.DateTimeFormat().resolvedOptions().locale, {
  calendar: 'gregory',
  numberingSystem: 'latn',
}).toString();
