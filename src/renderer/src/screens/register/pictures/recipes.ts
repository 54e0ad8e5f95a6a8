// Which picture a product without a photo gets: the first word found in its name decides.
import type { BusinessType } from '../../../../../shared/business';
import { C, FOOD_TINTS } from './colours';

export type Vessel =
  | 'tallGlass'
  | 'icedGlass'
  | 'mug'
  | 'espresso'
  | 'teacup'
  | 'bottle'
  | 'can'
  | 'plate'
  | 'bowl'
  | 'toast'
  | 'bake'
  | 'bag'
  | 'camera'
  | 'frame'
  | 'spray'
  | 'car'
  | 'tool'
  | 'hammer'
  | 'tin'
  | 'plank'
  | 'spool'
  | 'carton'
  | 'bulb';

export type Garnish = 'foam' | 'steam' | 'straw' | 'leaf' | 'berry' | 'none';

export interface ArtRecipe {
  vessel: Vessel;
  /** The colours of the contents from the bottom up. */
  bands: readonly [string, ...string[]];
  garnish?: Garnish;
}

const recipe = (vessel: Vessel, bands: ArtRecipe['bands'], garnish?: Garnish): ArtRecipe => ({
  vessel,
  bands,
  garnish,
});

const CARTON = recipe('carton', [C.card]);
const WATER = recipe('bottle', [C.water], 'none');
const BLACK_COFFEE = recipe('mug', [C.espresso], 'steam');
const BREAD_BAG = recipe('bag', [C.bread], 'none');
const COLA = recipe('can', [C.cola], 'none');
const TOOL = recipe('tool', [C.steel]);
const PAINT_TIN = recipe('tin', [C.paint]);
const SPOOL = recipe('spool', [C.darkSteel]);
const CAMERA = recipe('camera', [C.plastic]);
const FRAME = recipe('frame', [C.card]);
const CAR = recipe('car', [C.autoBlue]);
const SPRAY = recipe('spray', [C.autoBlue]);
const PLATE = recipe('plate', [C.pastry], 'none');
const BOWL = recipe('bowl', [C.pastry], 'leaf');
const LATTE = recipe('tallGlass', [C.coffee, C.latte, C.foam], 'foam');
const LEAF_TEA = recipe('teacup', [C.tea], 'leaf');

/**
 * The order carries meaning. Drinks come first, then each trade, then food; the fluids of a car
 * wash stand before its services, so that "Screen wash" is a bottle and not a car. A word counts
 * inside others too ("Peppermint", "Blackberry"), unless that misleads: a gold chain is no chai.
 */
const RULES: readonly (readonly [words: RegExp, ArtRecipe])[] = [
  [/espresso|ristretto/i, recipe('espresso', [C.espresso], 'foam')],
  [/cold brew|iced coffee|iced|cold/i, recipe('icedGlass', [C.coffee, C.latte, C.milk], 'straw')],
  [/macchiato|caramel/i, recipe('tallGlass', [C.caramel, C.milk, C.foam], 'foam')],
  [/mocha|chocolate/i, recipe('tallGlass', [C.choc, C.coffee, C.foam], 'foam')],
  [/flat white|cortado/i, recipe('mug', [C.coffee, C.milk], 'foam')],
  [/cappu|latte|cort/i, LATTE],
  [/americano|pour over|filter|drip|house blend/i, BLACK_COFFEE],
  [/green|jasmine|sencha|matcha|genmaicha|dragon/i, recipe('teacup', [C.greenTea], 'leaf')],
  [/hibiscus|berry(?! muffin)|peony|rooibos/i, recipe('teacup', [C.berry], 'berry')],
  [
    /tea|chai\b|mint|chamomile|ginger|\bearl\b|darj|lapsang|lemongrass/i,
    recipe('teacup', [C.tea], 'steam'),
  ],
  [/passport|sitting|session|shoot|coverage|retouch|backdrop|event/i, CAMERA],
  [/print|canvas|album|frame|acrylic|photo book/i, FRAME],
  [/screen wash|freshener|microfibre|engine oil|wiper/i, SPRAY],
  [
    /wash(?!ing-up)|valet|polish|detail|wax|coating|vacuum|shampoo|tyre|odour|headlight|engine bay|mat |motorcycle/i,
    CAR,
  ],
  [/hammer|mallet/i, recipe('hammer', [C.steel])],
  [/spanner|wrench|screwdriver|hacksaw|saw|plier|tape measure|spirit level|blade|tool/i, TOOL],
  [/emulsion|gloss|paint|primer|varnish|white spirit|brush/i, PAINT_TIN],
  [/mdf|plywood|timber|batten|skirting|sheet|softwood|board/i, recipe('plank', [C.timber])],
  [/cable|pipe|hose|wire|rope|ptfe|masking tape|elbow/i, SPOOL],
  [/screw|nail|bolt|anchor|wall plug|fixing|fastener|sandpaper|batteries/i, CARTON],
  [/bulb|socket|outlet|switch|led/i, recipe('bulb', [C.gold])],
  [/tabs\b|caps\b|tablet|capsule|sachet|salts|lozenge|bandage|diaper|plaster/i, CARTON],
  [/syrup|lotion|sanitiser|antiseptic|drops|gel\b/i, WATER],
  [/water|sparkling/i, WATER],
  [/cola|can\b/i, COLA],
  [/juice|orange/i, recipe('bottle', [C.juice], 'none')],
  [/oil|passata|sauce/i, recipe('bottle', [C.caramel], 'none')],
  // After the drinks and oils: theirs is a measure in ml as well.
  [/ml\b/i, WATER],
  [/rice|pasta|flour|bag|beans/i, BREAD_BAG],
  [/muffin|scone|macaroon|bites|cookie/i, recipe('bake', [C.pastry], 'berry')],
  [/bread|banana|financier|pastry|croissant|quiche/i, recipe('bake', [C.bread], 'none')],
  [/toast|sandwich|tartine/i, recipe('toast', [C.bread], 'leaf')],
  [/bowl|acai|parfait|yogurt|salad|quinoa|hummus|veggie|spinach|energy/i, BOWL],
  [/fries|plate|egg|butter/i, PLATE],
  [/coffee|brew|roast/i, recipe('mug', [C.coffee, C.milk], 'foam')],
];

const RETAIL = [CARTON, WATER, BREAD_BAG, COLA];

/** What a name without a known word is drawn as. */
const FALLBACKS: Readonly<Record<BusinessType, readonly ArtRecipe[]>> = {
  restaurant: [LATTE, BLACK_COFFEE, LEAF_TEA, PLATE, BOWL],
  retail: RETAIL,
  hardware: [CARTON, TOOL, SPOOL, PAINT_TIN],
  studio: [CAMERA, FRAME],
  carwash: [CAR, SPRAY],
  printing: [CARTON, FRAME],
  jewellery: [FRAME, CARTON],
  clinic: [CARTON, recipe('tin', [C.card])],
  pharmacy: [CARTON, WATER],
  hotel: [FRAME, PLATE, LEAF_TEA],
};

/** FNV-1a: the same name gives the same picture on every till. */
export function hash(text: string): number {
  let value = 2166136261;
  for (let i = 0; i < text.length; i++) {
    value = Math.imul(value ^ text.charCodeAt(i), 16777619);
  }
  return Math.abs(value);
}

/** Varies the details from one name to the next. */
export const seedOf = (name: string) => hash(name || 'product') % 100_000;

export function recipeFor(name: string, businessType: BusinessType): ArtRecipe {
  const rule = RULES.find(([words]) => words.test(name));
  if (rule) return rule[1];
  const pool = FALLBACKS[businessType] ?? RETAIL;
  return pool[hash(name) % pool.length] ?? CARTON;
}

const FOOD: ReadonlySet<Vessel> = new Set<Vessel>(['plate', 'bowl', 'toast', 'bake']);

export function tinted(recipe: ArtRecipe, seed: number): ArtRecipe {
  if (!FOOD.has(recipe.vessel)) return recipe;
  const [first, ...others] = recipe.bands;
  return { ...recipe, bands: [FOOD_TINTS[seed % FOOD_TINTS.length] ?? first, ...others] };
}
