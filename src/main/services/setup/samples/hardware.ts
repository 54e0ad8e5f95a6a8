// Sample hardware catalogue: goods sold by the piece, pack, metre and kilo.
import type { SampleCatalogue } from './types';

export const HARDWARE: SampleCatalogue = [
  {
    name: 'Fixings & Fasteners',
    items: [
      {
        name: 'Wood Screws 4x40mm (200)',
        price: 6.9,
        cost: 3.2,
        stock: 90,
        low: 20,
        unit: 'box',
        barcode: '5012345000019',
      },
      {
        name: 'Masonry Anchors 8mm (50)',
        price: 8.4,
        cost: 4.1,
        stock: 60,
        low: 15,
        unit: 'box',
        barcode: '5012345000026',
      },
      { name: 'Galvanised Nails 3in 1kg', price: 5.2, cost: 2.6, stock: 80, low: 20, unit: 'kg' },
      { name: 'Wall Plugs Brown (100)', price: 3.4, cost: 1.3, stock: 120, low: 25, unit: 'pack' },
      { name: 'Hex Bolts M10 (25)', price: 9.8, cost: 5.2, stock: 45, low: 10, unit: 'box' },
    ],
  },
  {
    name: 'Hand Tools',
    items: [
      {
        name: 'Claw Hammer 16oz',
        price: 14.5,
        cost: 7.8,
        stock: 30,
        low: 8,
        barcode: '5012345000033',
      },
      { name: 'Screwdriver Set (6)', price: 16.9, cost: 9.1, stock: 25, low: 6, unit: 'set' },
      { name: 'Adjustable Spanner 250mm', price: 12.8, cost: 6.7, stock: 22, low: 6 },
      {
        name: 'Tape Measure 5m',
        price: 6.5,
        cost: 2.9,
        stock: 50,
        low: 12,
        barcode: '5012345000040',
      },
      { name: 'Spirit Level 600mm', price: 15.9, cost: 8.4, stock: 18, low: 5 },
      { name: 'Hacksaw 300mm', price: 9.9, cost: 4.8, stock: 20, low: 5 },
    ],
  },
  {
    name: 'Paint & Sundries',
    items: [
      {
        name: 'Matt Emulsion White 5L',
        price: 28.5,
        cost: 17.2,
        stock: 36,
        low: 8,
        unit: 'tin',
        barcode: '5012345000057',
      },
      {
        name: 'Gloss Brilliant White 750ml',
        price: 13.9,
        cost: 7.9,
        stock: 30,
        low: 8,
        unit: 'tin',
      },
      { name: 'Paint Brush Set (5)', price: 9.5, cost: 4.4, stock: 40, low: 10, unit: 'set' },
      { name: 'Masking Tape 50m', price: 3.6, cost: 1.4, stock: 100, low: 24, unit: 'roll' },
      { name: 'Sandpaper Assorted (10)', price: 4.2, cost: 1.7, stock: 75, low: 20, unit: 'pack' },
      { name: 'White Spirit 1L', price: 4.9, cost: 2.3, stock: 48, low: 12 },
    ],
  },
  {
    name: 'Plumbing & Electrical',
    items: [
      { name: 'PVC Pipe 32mm', price: 2.9, cost: 1.3, stock: 240, low: 50, unit: 'm' },
      { name: 'Pipe Elbow 32mm', price: 1.8, cost: 0.65, stock: 200, low: 40 },
      { name: 'PTFE Tape 12m', price: 1.2, cost: 0.4, stock: 150, low: 30, unit: 'roll' },
      { name: 'Twin & Earth Cable 2.5mm', price: 2.4, cost: 1.05, stock: 300, low: 60, unit: 'm' },
      {
        name: 'Socket Outlet Double',
        price: 6.8,
        cost: 3.1,
        stock: 70,
        low: 15,
        barcode: '5012345000064',
      },
      {
        name: 'LED Bulb E27 9W',
        price: 3.9,
        cost: 1.6,
        stock: 140,
        low: 30,
        barcode: '5012345000071',
      },
    ],
  },
  {
    name: 'Timber & Boards',
    items: [
      { name: 'Softwood Batten 2x1in', price: 1.9, cost: 0.9, stock: 260, low: 50, unit: 'm' },
      { name: 'MDF Sheet 18mm', price: 32, cost: 19.5, stock: 24, low: 6, unit: 'sheet' },
      { name: 'Plywood 12mm', price: 36.5, cost: 22.8, stock: 20, low: 5, unit: 'sheet' },
      { name: 'Skirting Board 2.4m', price: 11.5, cost: 6.2, stock: 60, low: 12, unit: 'length' },
    ],
  },
];
