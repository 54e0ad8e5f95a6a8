// Sample jewellery catalogue: individually tagged pieces, priced by weight from the day's rates.
import type { SampleCatalogue } from './types';

export const JEWELLERY: SampleCatalogue = [
  {
    name: 'Rings',
    items: [
      {
        name: 'Plain gold band',
        price: 0,
        cost: 0,
        stock: 1,
        low: 0,
        unit: 'piece',
        barcode: 'JW-1001',
        jewel: {
          purity: '22K',
          gross: 4.25,
          wastagePct: 8,
          making: 350,
          makingPer: 'gram',
          huid: 'A1B2C3',
        },
      },
      {
        name: 'Ruby gold ring',
        price: 0,
        cost: 0,
        stock: 1,
        low: 0,
        unit: 'piece',
        barcode: 'JW-1002',
        jewel: {
          purity: '22K',
          gross: 6.48,
          stone: 0.35,
          wastagePct: 10,
          making: 450,
          makingPer: 'gram',
          stoneCharge: 2500,
          huid: 'D4E5F6',
        },
      },
    ],
  },
  {
    name: 'Chains & Pendants',
    items: [
      {
        name: 'Rope chain 20 in',
        price: 0,
        cost: 0,
        stock: 1,
        low: 0,
        unit: 'piece',
        barcode: 'JW-2001',
        jewel: {
          purity: '22K',
          gross: 12.45,
          wastagePct: 8,
          making: 300,
          makingPer: 'gram',
          huid: 'G7H8J9',
        },
      },
      {
        name: 'Diamond pendant chain',
        price: 0,
        cost: 0,
        stock: 1,
        low: 0,
        unit: 'piece',
        barcode: 'JW-2002',
        jewel: {
          purity: '18K',
          gross: 8.12,
          stone: 0.2,
          wastagePct: 12,
          making: 2500,
          makingPer: 'piece',
          stoneCharge: 18500,
          huid: 'K1L2M3',
        },
      },
    ],
  },
  {
    name: 'Silver',
    items: [
      {
        name: 'Silver anklets (pair)',
        price: 0,
        cost: 0,
        stock: 1,
        low: 0,
        unit: 'pair',
        barcode: 'JW-3001',
        jewel: { purity: 'Silver 999', gross: 48.6, wastagePct: 5, making: 12, makingPer: 'gram' },
      },
      {
        name: 'Silver coin 10 g',
        price: 0,
        cost: 0,
        stock: 5,
        low: 2,
        unit: 'piece',
        barcode: 'JW-3002',
        jewel: { purity: 'Silver 999', gross: 10, making: 150, makingPer: 'piece' },
      },
    ],
  },
];

/** Initial rates per gram, by purity. */
export const JEWELLERY_RATES: readonly (readonly [purity: string, rate: number])[] = [
  ['24K', 7800],
  ['22K', 7150],
  ['18K', 5850],
  ['Silver 999', 95],
];
