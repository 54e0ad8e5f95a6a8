import type { BusinessType } from '@shared/business';
import { describe, expect, test } from 'vitest';
import { C, FOOD_TINTS, lit, shade } from './colours';
import { hash, recipeFor, seedOf, tinted } from './recipes';

describe('the picture that a name gets', () => {
  test.each<[name: string, drawing: string, businessType?: BusinessType]>([
    // The first match wins.
    ['ESPRESSO', 'espresso'],
    ['Iced latte', 'icedGlass'],
    ['Cortado', 'mug'],
    ['Coffee beans', 'bag'],
    ['Chocolate muffin', 'tallGlass'],
    ['Screen wash', 'spray'],
    ['Car wash', 'car'],
    ['Blueberry Muffin', 'bake'],
    // Inside a word, unless it would be another thing.
    ['Peppermint', 'teacup'],
    ['Mat cleaning', 'car'],
    ['Floor mat', 'firstAid', 'clinic'],
    ['Sliced Bread 800g', 'bake'],
    ['Grilled Steak', 'plate', 'restaurant'],
    // Fruit is what stands last, before sizes; the rest is made of it.
    ['Gala Apples', 'apples'],
    ['Vine Tomatoes (loose)', 'tomatoes'],
    ['Baby Spinach 200g', 'greens'],
    ['Bananas per kg', 'bananas'],
    ['Banana Bread', 'bake'],
    ['Tomato Passata 700g', 'bottle'],
    ['Free Range Eggs (12)', 'eggs'],
    ['Fried eggs', 'plate'],
    // One word, several trades.
    ['Hand wash', 'pump'],
    ['Hand wash', 'car', 'carwash'],
    ['Rope chain 20 in', 'necklace', 'jewellery'],
    ['Rope 20 m', 'spool', 'hardware'],
    ['Photo paper A4 (glossy)', 'ream', 'printing'],
    ['Cold & flu tablets', 'tablets', 'pharmacy'],
    ['Dishwasher tablets', 'powder'],
    ['Cough syrup 100 ml', 'remedy', 'clinic'],
    // No known word: something that is no other product.
    ['', 'bag'],
    ['Candle', 'carton'],
    ['Lasagne', 'plate', 'restaurant'],
    ['Ear studs', 'giftBox', 'jewellery'],
    ['Late fee', 'bell', 'hotel'],
  ])('%s: %s', (name, drawing, businessType = 'retail') => {
    const { vessel, kind = vessel } = recipeFor(name, businessType);
    expect(kind).toBe(drawing);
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
