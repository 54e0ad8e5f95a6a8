// Why the drawer can differ from the expected cash, on screen and in the printed report.
import type { BusinessType } from '@shared/business';

/** A hotel's bills are opened at check-in and paid days later; other trades pay when they buy. */
export const drawerNote = (trade: BusinessType | null | undefined): string =>
  trade === 'hotel'
    ? 'Sales count on the day a bill was opened, and money on the day it moved.'
    : 'Refunds and pay-later payments count on the day of their bill.';
