// Sample photo studio catalogue: sittings and retouching, plus stock-tracked prints and frames.
import type { SampleCatalogue } from './types';

/**
 * Leaving out `stock` is what makes an item untracked here, since the studio type doesn't track
 * stock by itself. That gives ten tracked products: five prints, four frames and albums, and the
 * USB copies, which are tracked although they sit among untracked retouching work. Keep the name
 * "Sittings" in step with `CUSTOMISABLE`, or the sittings lose their backdrop, people and extras
 * groups. The first three letters of each category must stay distinct, because they start the
 * SKUs: SIT, PRI, FRA, RET.
 */
export const STUDIO: SampleCatalogue = [
  {
    name: 'Sittings',
    items: [
      { name: 'Passport Photo Sitting', price: 950, cost: 120 },
      { name: 'Portrait Session 30 min', price: 4500, cost: 600 },
      { name: 'Family Session 1 hour', price: 7500, cost: 950 },
      { name: 'Newborn Session', price: 9500, cost: 1200 },
      { name: 'Product Shoot per Item', price: 1200, cost: 180 },
      { name: 'Event Coverage per Hour', price: 6000, cost: 1500 },
    ],
  },
  {
    name: 'Prints',
    items: [
      { name: 'Print 4x6 Gloss', price: 60, cost: 14, stock: 500, low: 100 },
      { name: 'Print 5x7 Matte', price: 120, cost: 30, stock: 300, low: 60 },
      { name: 'Print 8x10 Premium', price: 350, cost: 90, stock: 150, low: 30 },
      { name: 'Canvas 12x16', price: 3800, cost: 1500, stock: 20, low: 5 },
      { name: 'Photo Book 20 Page', price: 5500, cost: 2300, stock: 15, low: 4 },
    ],
  },
  {
    name: 'Frames & Albums',
    items: [
      { name: 'Wooden Frame 5x7', price: 1100, cost: 450, stock: 40, low: 10 },
      { name: 'Wooden Frame 8x10', price: 1800, cost: 750, stock: 30, low: 8 },
      { name: 'Acrylic Block 4x6', price: 2200, cost: 950, stock: 20, low: 5 },
      { name: 'Leather Album 30 Page', price: 6500, cost: 2900, stock: 12, low: 3 },
    ],
  },
  {
    name: 'Retouching',
    items: [
      { name: 'Basic Retouch per Image', price: 400, cost: 60 },
      { name: 'Advanced Retouch per Image', price: 1200, cost: 200 },
      { name: 'Background Replacement', price: 800, cost: 120 },
      { name: 'Express Same-Day Delivery', price: 1500, cost: 300 },
      { name: 'Digital Copies USB', price: 1200, cost: 400, stock: 25, low: 6 },
    ],
  },
];
