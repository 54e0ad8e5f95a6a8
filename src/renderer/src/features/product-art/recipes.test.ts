/*
 * Pins down which drawing a product name leads to, and the colour helpers behind it. A table of
 * names runs through `recipeFor`, covering the order of the rules, the effect of the business type
 * and the fallbacks. Further tests fix the exact results of `hash`, the default seed, and the way
 * `tinted` recolours a recipe. The last one compares `lit` and `shade` with exact colour strings.
 */
import type { BusinessType } from '@shared/business';
import { describe, expect, it } from 'vitest';
import { C, FOOD_TINTS, lit, shade } from './colours';
import { hash, recipeFor, seedOf, tinted } from './recipes';

describe('recipeFor', () => {
  // Rows without a business type run as retail, so they also pass through the produce and
  // household rules. The same name may appear twice with different types, as "Hand wash" does.
  it.each<[name: string, drawing: string, businessType?: BusinessType]>([
    // The first match wins.
    ['ESPRESSO', 'espresso'],
    ['Iced latte', 'icedGlass'],
    ['Cortado', 'mug'],
    ['Coffee beans', 'bag'],
    ['Screen wash', 'spray'],
    ['Car wash', 'car'],
    ['Blueberry Muffin', 'bake'],
    // Keywords match inside words, except for known false matches.
    ['Peppermint', 'teacup'],
    ['Mat cleaning', 'car'],
    ['Floor mat', 'firstAid', 'clinic'],
    ['Sliced Bread 800g', 'bake'],
    ['Bagel with cream cheese', 'bagel'],
    ['Cold-pressed coconut oil 1L', 'bottle'],
    ['Grilled Steak', 'plate', 'restaurant'],
    ['Seafood platter', 'plate', 'restaurant'],
    ['Washers M8', 'fixings', 'hardware'],
    ['Mouthwash', 'pump', 'pharmacy'],
    // Produce matches only at the end of the name, ignoring sizes.
    ['Gala Apples', 'apples'],
    ['Vine Tomatoes (loose)', 'tomatoes'],
    ['Baby Spinach 200g', 'greens'],
    ['Bananas per kg', 'bananas'],
    ['Banana Bread', 'bake'],
    ['Tomato Passata 700g', 'bottle'],
    ['Free Range Eggs (12)', 'eggs'],
    ['Fried eggs', 'plate'],
    // A food at the end of the name beats a flavour, but not the other way round.
    ['Chocolate muffin', 'bake'],
    ['Ginger Biscuits 250g', 'biscuits'],
    ['Biscuit latte', 'tallGlass'],
    ['Milk Chocolate Bar', 'chocolateBar'],
    ['Hot chocolate', 'tallGlass'],
    ['Strawberry Jam 340g', 'jar'],
    ['Tea with honey', 'teacup'],
    ['Green peas', 'peas'],
    ['Cold Brew Can', 'can'],
    // The business type changes what a keyword means.
    ['Hand wash', 'pump'],
    ['Hand wash', 'car', 'carwash'],
    ['Rope chain 20 in', 'necklace', 'jewellery'],
    ['Rope 20 m', 'spool', 'hardware'],
    ['Photo paper A4 (glossy)', 'ream', 'printing'],
    ['Cold & flu tablets', 'tablets', 'pharmacy'],
    ['ECG', 'ecgMonitor', 'clinic'],
    ['Dishwasher tablets', 'powder'],
    ['Cough syrup 100 ml', 'remedy', 'clinic'],
    // Unknown names get a generic fallback.
    ['', 'bag'],
    ['Candle', 'carton'],
    ['Lasagne', 'plate', 'restaurant'],
    ['Ear studs', 'giftBox', 'jewellery'],
    ['Late fee', 'bell', 'hotel'],
  ])('draws "%s" as %s', (name, drawing, businessType = 'retail') => {
    // A recipe without its own `kind` is drawn by its vessel, so the default lets one column cover
    // both cases.
    const { vessel, kind = vessel } = recipeFor(name, businessType);
    expect(kind).toBe(drawing);
  });

  it('hashes names to fixed values, so every till draws the same picture', () => {
    // Literal values, because a changed hash would give existing products other seeds and
    // fallbacks. With no character to mix in, `hash` returns its starting value, 2166136261.
    expect(['abc', 'a', ''].map(hash)).toEqual([440920331, 468965076, 2166136261]);
    expect(seedOf('')).toBe(seedOf('product'));
  });

  it('tints only food, without mutating the shared recipe', () => {
    const bread = recipeFor('Banana bread', 'retail');
    // The index is the seed modulo the number of tints, so adding or removing a tint can change
    // the expected entry.
    expect(tinted(bread, 8).bands).toEqual([FOOD_TINTS[2]]);
    // Loaf names share one recipe object. Writing the tint into it would recolour the other breads
    // too.
    expect(bread.bands).toEqual([C.bread]);
    const latte = recipeFor('Latte', 'retail');
    // `toBe` checks identity: a vessel outside the food set gets the same object back, not a copy.
    expect(tinted(latte, 8)).toBe(latte);
  });
});

it('lightens and darkens colours towards warm tones', () => {
  expect([lit(C.coffee, 0.34), shade(C.coffee, 0.42)]).toEqual(['#9d7c61', '#4b2c15']);
});
