// Sample clinic catalogue: procedures and a small pharmacy.
import type { SampleCatalogue } from './types';

export const CLINIC: SampleCatalogue = [
  {
    name: 'Procedures',
    items: [
      { name: 'Dressing', price: 200, cost: 40, unit: 'each', service: true },
      { name: 'Injection charge', price: 100, cost: 10, unit: 'each', service: true },
      { name: 'ECG', price: 400, cost: 60, unit: 'each', service: true },
      { name: 'Nebulisation', price: 250, cost: 40, unit: 'each', service: true },
      { name: 'Blood sugar test', price: 80, cost: 15, unit: 'each', service: true },
    ],
  },
  {
    name: 'Pharmacy',
    items: [
      {
        name: 'Paracetamol 500 mg (10 tablets)',
        price: 30,
        cost: 18,
        stock: 200,
        low: 30,
        unit: 'strip',
      },
      {
        name: 'Amoxicillin 500 mg (10 capsules)',
        price: 120,
        cost: 80,
        stock: 80,
        low: 15,
        unit: 'strip',
      },
      {
        name: 'Cetirizine 10 mg (10 tablets)',
        price: 35,
        cost: 20,
        stock: 120,
        low: 20,
        unit: 'strip',
      },
      { name: 'ORS sachet', price: 25, cost: 14, stock: 150, low: 25, unit: 'sachet' },
      { name: 'Cough syrup 100 ml', price: 95, cost: 60, stock: 60, low: 10, unit: 'bottle' },
      { name: 'Saline 500 ml (IV)', price: 85, cost: 50, stock: 60, low: 10, unit: 'bottle' },
    ],
  },
  {
    name: 'Consumables',
    items: [
      { name: 'Syringe 5 ml', price: 8, cost: 4, stock: 300, low: 50, unit: 'piece' },
      { name: 'IV set', price: 45, cost: 25, stock: 100, low: 20, unit: 'piece' },
    ],
  },
];
