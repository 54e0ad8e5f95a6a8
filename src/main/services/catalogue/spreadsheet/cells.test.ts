import { expect, it } from 'vitest';
import { isMonthFirst, numberStyle, readCode, readDate, readNumber } from './cells';
import { unguardText } from './formula-guard';

const refused = (problem: string) => expect.stringContaining(problem);

function attempt<Value>(read: () => Value) {
  try {
    return read();
  } catch (error) {
    return (error as Error).message;
  }
}

const NO_NUMBER = refused('is not a number');

it.each([
  ['12,50', 12.5],
  ['1.299,5', 1299.5],
  ['1 299,50 €', 1299.5],
  ["CHF 1'299.-", 1299],
  ['0,125', 0.125],
  ['1,299', 1299],
  ['1,299.00', 1299],
  ['1,23,456', 123456],
  ['1.299', 1.299],
  ['1.299.000', 1299000],
  ['Rp 12.500,-', 12500],
  ['₹ 45', 45],
  ['Rs. 45/-', 45],
  ['රු. 1,250.00', 1250],
  ['ரூ. 450', 450],
  ['रु. 450', 450],
  ['١٬٢٥٠٫٥٠ ر.س', 1250.5],
  ['₹ ४५०', 450],
  ['１２．５０円', 12.5],
  ['12 m²', 12],
  ['-$3.5', -3.5],
  ['−3', -3],
  ['(3)', -3],
  ['$(1,250.00)', -1250],
  [-3, -3],
  ['n/a', 0],
  ['Price', NO_NUMBER],
  ['450 (500g)', NO_NUMBER],
  ['1 1/2', NO_NUMBER],
  ['1½', NO_NUMBER],
  ['10-20', NO_NUMBER],
  ['3-', NO_NUMBER],
  ['1.5k', NO_NUMBER],
  ['3万円', NO_NUMBER],
  ['1.2 million', NO_NUMBER],
  ['₹.450', NO_NUMBER],
  ['5.00E+12', NO_NUMBER],
  ['12.05.2024', NO_NUMBER],
  ['#####', NO_NUMBER],
])('reads the number %j as %j', (cell, value) =>
  expect(attempt(() => readNumber(cell, numberStyle([], false)))).toEqual(value),
);

const UNCLEAR = refused('can mean 12.5 or 12500');

// The dot or comma before three digits depends on the column's other cells and on the file.
it.each([
  ['Rp 12.500', ['Rp 1.250.000'], ',', 12500],
  ['12.500', ['9,90'], ';', 12500],
  ['0.125', ['9,90'], ';', 0.125],
  ['12.500', [], ',', 12.5],
  ['12.500', [], ';', UNCLEAR],
  ['12.500', ['9.90'], ';', 12.5],
  ['12,500', [], ',', 12500],
  ['12,500', ['9,90'], ',', 12.5],
  ['12,500', ['1,250.00'], ';', 12500],
  ['12,500', [], ';', UNCLEAR],
])('reads %j beside %j in a file with "%s" as %j', (cell, others, separator, value) => {
  const style = numberStyle([...others, cell], separator === ';');
  expect(attempt(() => readNumber(cell, style))).toEqual(value);
});

it('reads a column without clear numbers like the others of the file', () => {
  const read = (cell: string, others: string[]) =>
    readNumber(cell, numberStyle([cell, '7'], false, others));
  expect(read('1,250', ['12,50', '1,250'])).toBe(1.25);
  expect(read('1,250', ['12.50'])).toBe(1250);
  expect(read('1.250', ['12,50'])).toBe(1250);
});

const NO_DATE = refused('is not a full date');

it.each([
  ['3/4/25', '2025-04-03'],
  ['03.04.2025 10:00', '2025-04-03'],
  ['٠٣/٠٤/٢٠٢٥', '2025-04-03'],
  ['2025-03-04T10:00', '2025-03-04'],
  ['4 March 2025', '2025-03-04'],
  ['Jun-2028', '2028-06-30'],
  ['2028-02', '2028-02-29'],
  ['2028/06', '2028-06-30'],
  ['06/2028', '2028-06-30'],
  ['6.2028', '2028-06-30'],
  ['13/2028', NO_DATE],
  ['2028-13', NO_DATE],
  ['', null],
  ['n/a', null],
  ['12/31/2025', NO_DATE],
  ['2025-02-30', NO_DATE],
  ['45720', NO_DATE],
  ['03/27', '2027-03-31'],
  ['Mar-28', '2028-03-31'],
  ["MAR'28", '2028-03-31'],
  ['5.27', '2027-05-31'],
  ['27/03', NO_DATE],
  ['03/11', NO_DATE],
  ['0', NO_DATE],
  ['Lot 45', NO_DATE],
])('reads the date %j as %j', (cell, day) => expect(attempt(() => readDate(cell))).toEqual(day));

it.each([
  ['5000394007765', '5000394007765'],
  ['5000394007765.00', '5000394007765'],
  ['12E4', '12E4'],
  [5000394007765, '5000394007765'],
  [1234567890123456000, refused('has lost its last digits')],
  ['5.00039E+12', refused('is a shortened number')],
  ['5,00039E12', refused('is a shortened number')],
  ['####', refused('is a shortened number')],
])('reads the code %j as %j', (cell, code) => expect(attempt(() => readCode(cell))).toEqual(code));

it.each([
  ["'=1+1", '=1+1'],
  ["''=1+1", "'=1+1"],
  ["'n' Roll", "'n' Roll"],
  ["'12-5", '12-5'],
  ['="0042"', '0042'],
])('reads the text %j as %j', (cell, text) => expect(unguardText(cell)).toBe(text));

it('refuses numeric dates in a column that has the month first', () => {
  const read = (cell: string, column: string[]) => readDate(cell, isMonthFirst([cell, ...column]));
  expect(read('1/5/2030', ['31/12/2030', 'n/a', '2030-12-31'])).toBe('2030-05-01');
  expect(() => read('1/5/2030', ['12/31/2030'])).toThrow('with the month first');
  expect(read('2030-05-01', ['12/31/2030'])).toBe('2030-05-01');
});
