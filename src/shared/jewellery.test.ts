import { describe, expect, it } from 'vitest';
import {
  applyRates,
  findPieceProblem,
  type JewelPrice,
  jewelJson,
  parseJewel,
  rateMap,
} from './jewellery';

const rates = rateMap([
  { price: 5000, jewel: { rateOf: '22k' } },
  { price: 6000, jewel: '{"rateOf":"22K"}' },
  { price: 50_000, jewel: { rateOf: 'Diamond', per: 'ct' } },
  { price: 9, jewel: null },
]);

function price(spec: object): JewelPrice | undefined {
  const product: { price: number; jewel: unknown; jewelPrice?: JewelPrice } = {
    price: 1,
    jewel: parseJewel(spec),
  };
  applyRates([product], rates);
  expect(product.price).toBe(product.jewelPrice?.total);
  return product.jewelPrice;
}

describe('pricing a piece', () => {
  it('adds metal, wastage, making, stones and setting at the current rates', () => {
    const spec = {
      purity: '22K',
      gross: 10.5,
      stone: 0.5,
      wastagePct: 8,
      making: 450,
      stoneCharge: 1500,
      stones: [{ kind: 'Diamond', ct: 0.25 }],
      huid: 'ab-12 cd',
    };
    expect(price(spec)).toMatchObject({
      net: 10,
      metal: 60_000,
      wastage: 4800,
      making: 4500,
      stones: 12_500,
      total: 83_300,
      text: '22K · Net 10.000 g @ 6000.00/g · Stone 0.500 g · Wastage 8% (4800.00) · Making 450.00/g (4500.00) · Diamond 0.25 ct @ 50000.00/ct (12500.00) · Stone charge 1500.00 · HUID AB12CD',
    });
  });

  it('charges only the making when the metal has no rate or no weight', () => {
    const making = { making: 500, makingPer: 'piece' };
    expect(price({ purity: '18K', gross: 3, ...making })?.total).toBe(500);
    expect(price({ purity: '22K', gross: 10, stone: 12, ...making })?.total).toBe(500);
  });
});

it.each([
  [{ making: 15_034_306, wastagePct: 100 }, null],
  [{ wastagePct: 150 }, 'The wastage must be between 0 and 100.'],
  [{ making: -5 }, 'The making charge must be between 0 and'],
  [{ stones: [{ kind: 'Ruby', ct: 10_001 }] }, 'The carats of Ruby must be between 0 and'],
])('finds in %j the problem %j', (rest, problem) => {
  const piece = { purity: '22K', gross: 10, makingPer: 'gram', ...rest } as const;
  expect(findPieceProblem(piece)).toEqual(problem && expect.stringContaining(problem));
});

describe('parsing a piece or rate card', () => {
  it('drops out-of-range values', () => {
    const stones = Array.from({ length: 25 }, (_, i) => ({ kind: i ? 'Ruby' : ' ', ct: 1 }));
    const spec = { purity: ' 22K ', gross: 1.23456, wastagePct: 150, making: -5, stones };
    expect(parseJewel(spec)).toEqual({
      purity: '22K',
      gross: 1.235,
      makingPer: 'gram',
      stones: stones.slice(1, 21),
    });
  });

  it.each([
    ['{"rateOf":"24K","per":"ct","purity":"22K"}', '{"rateOf":"24K","per":"ct"}'],
    ['{"rateOf":"24K","per":"g"}', '{"rateOf":"24K"}'],
    ['{"rateOf":" ","purity":"22K"}', null],
    ['{"purity":""}', null],
    ['[1]', null],
    ['not json', null],
    [null, null],
  ])('stores %s as %s', (text, stored) => {
    expect(jewelJson(text)).toBe(stored);
  });
});
