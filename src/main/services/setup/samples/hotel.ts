// Sample hotel catalogue: extras only. Nights and late hours are priced on the rooms.
import type { SampleCatalogue } from './types';

export const HOTEL: SampleCatalogue = [
  {
    name: 'Room Extras',
    items: [
      { name: 'Extra Bed — per night', price: 15, cost: 4, unit: 'night' },
      { name: 'Early Check-in', price: 20, cost: 0 },
    ],
  },
  {
    name: 'Food & Beverage',
    items: [
      { name: 'Breakfast Buffet', price: 12, cost: 4.5 },
      { name: 'Dinner Set Menu', price: 22, cost: 8 },
      { name: 'Room Service Charge', price: 5, cost: 0 },
      { name: 'Minibar — Soft Drink', price: 3, cost: 0.9 },
    ],
  },
  {
    name: 'Services',
    items: [
      { name: 'Laundry — per bag', price: 10, cost: 3 },
      { name: 'Airport Pick-up', price: 30, cost: 14 },
      { name: 'Spa Massage — 60 min', price: 55, cost: 20 },
    ],
  },
];
