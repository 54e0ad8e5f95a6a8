// Sample car wash catalogue: services per vehicle, plus fluids and accessories.
import type { SampleCatalogue } from './types';

export const CARWASH: SampleCatalogue = [
  {
    name: 'Wash Packages',
    items: [
      { name: 'Express Wash', price: 1200, cost: 250 },
      { name: 'Standard Wash & Dry', price: 2000, cost: 420 },
      { name: 'Premium Wash & Wax', price: 3800, cost: 900 },
      { name: 'Full Valet', price: 8500, cost: 2200 },
      { name: 'Underbody Wash', price: 1500, cost: 300 },
      { name: 'Motorcycle Wash', price: 800, cost: 150 },
    ],
  },
  {
    name: 'Interior Care',
    items: [
      { name: 'Vacuum & Dust', price: 1000, cost: 180 },
      { name: 'Seat Shampoo', price: 4500, cost: 1100 },
      { name: 'Dashboard Polish', price: 1200, cost: 260 },
      { name: 'Odour Treatment', price: 2500, cost: 700 },
      { name: 'Floor Mat Deep Clean', price: 900, cost: 170 },
    ],
  },
  {
    name: 'Exterior & Detailing',
    items: [
      { name: 'Machine Polish', price: 9500, cost: 2600 },
      { name: 'Ceramic Coating', price: 24000, cost: 9000 },
      { name: 'Headlight Restoration', price: 3500, cost: 800 },
      { name: 'Tyre Shine', price: 700, cost: 120 },
      { name: 'Engine Bay Clean', price: 3200, cost: 650 },
    ],
  },
  {
    name: 'Fluids & Extras',
    items: [
      { name: 'Screen Wash 1L', price: 650, cost: 280, stock: 60, low: 12 },
      { name: 'Engine Oil 4L', price: 6500, cost: 4200, stock: 30, low: 8, unit: 'tin' },
      { name: 'Air Freshener', price: 450, cost: 160, stock: 120, low: 24 },
      { name: 'Microfibre Cloth', price: 550, cost: 210, stock: 80, low: 16 },
      { name: 'Wiper Blade Pair', price: 2400, cost: 1100, stock: 24, low: 6, unit: 'pair' },
    ],
  },
];
