// The set-up's texts for each business type.
import type { BusinessType } from '@shared/business';
import type { IconName } from '../../ui';

type Feature = readonly [icon: IconName, line: string];

export const FEATURES: Readonly<Record<BusinessType, readonly Feature[]>> = {
  retail: [
    ['scan', 'Barcode & camera product capture'],
    ['box', 'Stock levels, reorder alerts, bulk import'],
    ['cart', 'Fast single-ticket checkout'],
  ],
  restaurant: [
    ['table', 'Floor plan with live table status'],
    ['split', 'Split by seat, by item or evenly'],
    ['print', 'Kitchen tickets and bar routing'],
  ],
  hardware: [
    ['box', 'Sold by metre, kilo, sheet or piece'],
    ['users', 'Trade accounts and site delivery'],
    ['chart', 'Reorder alerts on fast-moving lines'],
  ],
  studio: [
    ['camera', 'Sittings booked into rooms'],
    ['image', 'Prints, frames and albums at the desk'],
    ['clock', 'Live board of what is shooting now'],
  ],
  carwash: [
    ['table', 'Vehicles checked into numbered bays'],
    ['tag', 'Priced by vehicle size, with add-ons'],
    ['clock', 'Time in bay tracked from check-in'],
  ],
  pharmacy: [
    ['pin', 'Every medicine with its rack, row and column'],
    ['grid', 'Shelf map to find anything in seconds'],
    ['mail', 'Invoices emailed to customers'],
  ],
  hotel: [
    ['layers', 'Floors of numbered rooms in one step'],
    ['calendar', 'Bookings with guest name and dates'],
    ['bed', 'Live board of free and booked rooms'],
  ],
  printing: [
    ['print', 'Print jobs priced per page or piece'],
    ['box', 'Paper and ink used up as you sell'],
    ['warning', 'Low-stock alerts on paper and ink'],
  ],
  jewellery: [
    ['sparkle', "Priced by weight at today's rate"],
    ['tag', 'Wastage, making and stone charges'],
    ['receipt', 'GST bills with every weight printed'],
  ],
  clinic: [
    ['idcard', 'Patients registered with a token per doctor'],
    ['bed', 'Doctors, wards and beds on every device'],
    ['receipt', 'One bill with medicines and pharmacy'],
  ],
};

export const PLACEHOLDERS: Readonly<Record<BusinessType, string>> = {
  retail: 'Corner Pantry',
  restaurant: 'Olive & Thyme',
  pharmacy: 'Greenleaf Pharmacy',
  hotel: 'Lagoon View Hotel',
  hardware: 'Miller’s Hardware',
  studio: 'Golden Hour Studio',
  carwash: 'Sparkle Bay Car Wash',
  printing: 'Quick Copy Centre',
  jewellery: 'Amara Jewellers',
  clinic: 'Riverside Clinic',
};

const SAMPLES: Partial<Record<BusinessType, string>> = {
  pharmacy: 'About twenty medicines, each placed on a rack, row and column.',
  hotel: 'Three floors of rooms plus room nights, meals and services.',
};

export const sampleHint = (type: BusinessType): string =>
  SAMPLES[type] ?? 'A sample catalogue for this trade so you can try a sale straight away.';
