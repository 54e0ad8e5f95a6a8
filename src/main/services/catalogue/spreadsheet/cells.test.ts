import { expect, it } from 'vitest';
import { num, sheetDate } from './cells';
import { guessMapping } from './mapping';

it.each([
  ['12,50', 12.5],
  ['1.299,5', 1299.5],
  ['1 299,50 €', 1299.5],
  ['0,125', 0.125],
  ['1,299', 1299],
  ['1,299.00', 1299],
  ['1,23,456', 123456],
  ['1.299', 1.299],
  ['1.299.000', 1299000],
  ['₹ 45', 45],
  ['Rs. 45/-', 45],
  ['-$3.5', -3.5],
  ['n/a', 0],
  ['10-20', 7],
  ['', 7],
])('reads the number %j as %d', (cell, value) => expect(num(cell, 7)).toBe(value));

it.each([
  ['3/4/25', '2025-04-03'],
  ['03.04.2025 10:00', '2025-04-03'],
  ['2025-03-04T10:00', '2025-03-04'],
  ['4 March 2025', '2025-03-04'],
  ['12/31/2025', null],
  ['2025-02-30', null],
  ['45720', null],
  ['03/27', null],
  ['', null],
])('reads the date %j as %j', (cell, day) => expect(sheetDate(cell)).toBe(day));

it('maps exact headers first, then partial ones in the order of the fields', () => {
  expect(guessMapping(['No', 'Description', 'Name', 'Unit Price', 'Units of Measure'])).toEqual({
    name: 'Description',
    price: 'Unit Price',
    sku: 'No',
    stockQty: 'Units of Measure',
    dealer: 'Name',
  });
});
