import { describe, expect, test } from 'vitest';
import type { BusinessType } from '../../../../../shared/business';
import { C, FOOD_TINTS, lit, shade } from './colours';
import { hash, recipeFor, seedOf, tinted } from './recipes';

describe('the picture that a name gets', () => {
  test.each<[name: string, vessel: string, businessType?: BusinessType]>([
    // The first match wins.
    ['ESPRESSO', 'espresso'],
    ['Iced latte', 'icedGlass'],
    ['Cortado', 'mug'],
    ['Coffee beans', 'bag'],
    ['Chocolate muffin', 'tallGlass'],
    ['Screen wash', 'spray'],
    ['Hand wash', 'car'],
    // Inside a word, or only where it ends.
    ['Steak', 'teacup'],
    ['Pecan pie', 'can'],
    ['Candle', 'carton', 'pharmacy'],
    ['Mat cleaning', 'car'],
    ['Floor mat', 'tin', 'clinic'],
    // Goods that share a word with something else.
    ['Cola Can 330ml', 'can'],
    ['Cough syrup 100 ml', 'bottle'],
    ['Blueberry Muffin', 'bake'],
    ['Washing-Up Liquid 500ml', 'bottle'],
    ['Pearl chain', 'frame', 'jewellery'],
    ['Early Check-in', 'frame', 'hotel'],
    // No known word: the business decides, and the name picks.
    ['', 'bottle'],
    ['', 'mug', 'restaurant'],
    ['Cement', 'bottle'],
  ])('%s: %s', (name, vessel, businessType = 'retail') => {
    expect(recipeFor(name, businessType).vessel).toBe(vessel);
  });

  test('is the same on every till', () => {
    expect(['abc', 'a', ''].map(hash)).toEqual([440920331, 468965076, 2166136261]);
    expect(seedOf('')).toBe(seedOf('product'));
  });

  test('varies the colour of food alone, and leaves the shared recipe as it was', () => {
    const bread = recipeFor('Banana bread', 'retail');
    expect(tinted(bread, 8).bands).toEqual([FOOD_TINTS[2]]);
    expect(bread.bands).toEqual([C.bread]);
    const latte = recipeFor('Latte', 'retail');
    expect(tinted(latte, 8)).toBe(latte);
  });
});

test('light and shadow are warm', () => {
  expect([lit(C.coffee, 0.34), shade(C.coffee, 0.42)]).toEqual(['#9d7c61', '#4b2c15']);
});
