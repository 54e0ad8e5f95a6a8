// Sample print shop catalogue: jobs priced per page, and the paper and ink they consume.
import type { SampleCatalogue } from './types';

/**
 * Each name in `uses` must match an item's `name` exactly, because `storeRecipes` looks up the
 * product id by that text. Costs are typed in, and `productOf` copies them as they stand, so a new
 * paper or ink cost means working out the jobs again: colour A4 is 0.5 + 1.5 × 0.012 = 0.518,
 * entered as 0.52. Materials set `stock` and are tracked, while jobs leave it out and draw on
 * materials through their recipe. The first three letters of a category name form its SKU prefix
 * (PAP, PRI, COP), so they must differ between categories.
 */
export const PRINTING: SampleCatalogue = [
  {
    name: 'Paper & Ink',
    items: [
      {
        name: 'A4 paper (75 gsm)',
        price: 0,
        cost: 0.5,
        stock: 2500,
        low: 500,
        unit: 'sheet',
        material: true,
      },
      {
        name: 'A3 paper (80 gsm)',
        price: 0,
        cost: 1.5,
        stock: 500,
        low: 100,
        unit: 'sheet',
        material: true,
      },
      {
        name: 'Photo paper A4 (glossy)',
        price: 0,
        cost: 8,
        stock: 100,
        low: 20,
        unit: 'sheet',
        material: true,
      },
      {
        name: 'Black ink',
        price: 0,
        cost: 0.004,
        stock: 200000,
        low: 20000,
        unit: 'mg',
        material: true,
      },
      {
        name: 'Colour ink',
        price: 0,
        cost: 0.012,
        stock: 200000,
        low: 20000,
        unit: 'mg',
        material: true,
      },
      {
        name: 'Lamination pouch A4',
        price: 0,
        cost: 6,
        stock: 200,
        low: 30,
        unit: 'piece',
        material: true,
      },
    ],
  },
  {
    name: 'Printing',
    items: [
      {
        name: 'A4 print · black & white',
        price: 2,
        cost: 0.6,
        unit: 'page',
        uses: [
          ['A4 paper (75 gsm)', 1],
          ['Black ink', 0.5],
        ],
      },
      {
        name: 'A4 print · colour',
        price: 10,
        cost: 0.52,
        unit: 'page',
        uses: [
          ['A4 paper (75 gsm)', 1],
          ['Colour ink', 1.5],
        ],
      },
      {
        name: 'A3 print · colour',
        price: 25,
        cost: 1.54,
        unit: 'page',
        uses: [
          ['A3 paper (80 gsm)', 1],
          ['Colour ink', 3],
        ],
      },
      {
        name: 'Photo print A4',
        price: 60,
        cost: 8.05,
        unit: 'page',
        uses: [
          ['Photo paper A4 (glossy)', 1],
          ['Colour ink', 4],
        ],
      },
    ],
  },
  {
    name: 'Copying & Finishing',
    items: [
      {
        name: 'Photocopy A4 · black & white',
        price: 1.5,
        cost: 0.5,
        unit: 'page',
        uses: [
          ['A4 paper (75 gsm)', 1],
          ['Black ink', 0.4],
        ],
      },
      {
        name: 'Lamination A4',
        price: 30,
        cost: 6,
        unit: 'piece',
        uses: [['Lamination pouch A4', 1]],
      },
      { name: 'Scanning', price: 5, cost: 0, unit: 'page' },
      { name: 'Spiral binding', price: 40, cost: 12, unit: 'each' },
    ],
  },
];
