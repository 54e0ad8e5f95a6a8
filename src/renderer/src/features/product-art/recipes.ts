// Chooses the drawing for a product without a photo, by matching keywords in its name.
import type { BusinessType } from '@shared/business';
import { C, FOOD_TINTS } from './colours';
import {
  type ArtRecipe,
  BREAD_BAG,
  CAR,
  CARTON,
  COLA,
  FRAME,
  kind,
  PLATE,
  type Rules,
  recipe,
  SPRAY,
  type Vessel,
  WATER,
} from './goods';
import { FALLBACKS, RULES_BY_TYPE } from './trades';

const BLACK_COFFEE = recipe('mug', [C.espresso], 'steam');
const TOOL = recipe('tool', [C.steel]);
const BULB = recipe('bulb', [C.gold]);
const PAINT_TIN = recipe('tin', [C.paint]);
const SPOOL = recipe('spool', [C.darkSteel]);
const CAMERA = recipe('camera', [C.plastic]);
const BOWL = recipe('bowl', [C.pastry], 'leaf');
const LATTE = recipe('tallGlass', [C.coffee, C.latte, C.foam], 'foam');

/**
 * The first match wins, so order matters: drinks, then each business type, then food. Car-wash
 * fluids precede the services so that "Screen wash" is a bottle and not a car. Keywords also match
 * inside words ("Peppermint"), except where `\b` prevents a false match ("sliced" for "iced").
 */
const RULES: Rules = [
  [/espresso|ristretto/i, recipe('espresso', [C.espresso], 'foam')],
  [/\b(?:iced|cold)\b/i, recipe('icedGlass', [C.coffee, C.latte, C.milk], 'straw')],
  [/macchiato|caramel/i, recipe('tallGlass', [C.caramel, C.milk, C.foam], 'foam')],
  [/mocha|chocolate/i, recipe('tallGlass', [C.choc, C.coffee, C.foam], 'foam')],
  [/flat white|cortado/i, recipe('mug', [C.coffee, C.milk], 'foam')],
  [/cappu|latte|cort/i, LATTE],
  [/americano|pour over|filter|drip|house blend/i, BLACK_COFFEE],
  [/green|jasmine|sencha|matcha|genmaicha|dragon/i, recipe('teacup', [C.greenTea], 'leaf')],
  [/hibiscus|berry(?! muffin)|peony|rooibos/i, recipe('teacup', [C.berry], 'berry')],
  [
    /\bteas?\b|chai\b|mint|chamomile|ginger|\bearl\b|darj|lapsang|lemongrass/i,
    recipe('teacup', [C.tea], 'steam'),
  ],
  [/passport|sitting|session|shoot|coverage|retouch|backdrop|event/i, CAMERA],
  [/album|photo book/i, kind('album', FRAME)],
  [/print|canvas|frame|acrylic/i, FRAME],
  [/screen wash/i, SPRAY],
  [/freshener/i, kind('freshener', SPRAY)],
  [/microfibre/i, kind('cloth', SPRAY)],
  [/engine oil/i, kind('canister', SPRAY)],
  [/wiper/i, kind('wipers', SPRAY)],
  [/motorcycle/i, kind('motorcycle', CAR)],
  [/polish|detail|\bwax|coating|tyre|headlight/i, { ...CAR, garnish: 'shine' }],
  [/wash(?!ing-up)|shampoo/i, { ...CAR, garnish: 'foam' }],
  [/valet|vacuum|odour|engine bay|mat /i, CAR],
  [/hammer|mallet/i, recipe('hammer', [C.steel])],
  [/screwdriver/i, kind('screwdriver', TOOL)],
  [/saw/i, kind('saw', TOOL)],
  [/tape measure/i, kind('tapeMeasure', TOOL)],
  [/spirit level/i, kind('spiritLevel', TOOL)],
  [/spanner|wrench|plier|blade|tool/i, TOOL],
  [/brush/i, kind('paintBrush', PAINT_TIN)],
  [/emulsion|gloss|paint|primer|varnish|white spirit/i, PAINT_TIN],
  [/mdf|plywood|timber|batten|skirting|sheet|softwood|board/i, recipe('plank', [C.timber])],
  [/ptfe|masking tape/i, kind('tapeRoll', SPOOL)],
  [/elbow/i, kind('elbow', SPOOL)],
  [/pipe/i, kind('pipes', SPOOL)],
  [/cable|hose|wire|rope/i, SPOOL],
  [/screw|nail|bolt|anchor|wall plug|fixing|fastener/i, kind('fixings', CARTON)],
  [/batteries/i, kind('batteries', CARTON)],
  [/sandpaper/i, CARTON],
  [/socket|outlet|switch/i, kind('socket', BULB)],
  [/bulb|\bled\b/i, BULB],
  [/tabs\b|caps\b|tablet|capsule|sachet|salts|lozenge|bandage|diaper|plaster/i, CARTON],
  [/syrup|lotion|sanitiser|antiseptic|drops|gel\b/i, WATER],
  [/water|sparkling/i, WATER],
  [/cola|\bcan\b/i, COLA],
  [/juice|orange/i, recipe('bottle', [C.juice], 'none')],
  [/\boil|passata|sauce/i, recipe('bottle', [C.caramel], 'none')],
  // After drinks and oils, whose names also contain sizes in ml.
  [/ml\b/i, WATER],
  [/rice|pasta|flour|\bbags?\b|beans/i, BREAD_BAG],
  [/muffin|scone|macaroon|bites|cookie/i, recipe('bake', [C.pastry], 'berry')],
  [/bread|banana|financier|pastry|croissant|quiche/i, recipe('bake', [C.bread], 'none')],
  [/toast|sandwich|tartine/i, recipe('toast', [C.bread], 'leaf')],
  [/bowl|acai|parfait|yogurt|salad|quinoa|hummus|veggie|spinach|energy/i, BOWL],
  [/fries|plate|egg|butter/i, PLATE],
  [/coffee|brew|roast/i, recipe('mug', [C.coffee, C.milk], 'foam')],
  [/\b(?:beer|lager|cider|ale)s?\b/i, recipe('tallGlass', [C.juice, C.gold, C.foam], 'foam')],
  [/\bwines?\b|prosecco|champagne/i, recipe('bottle', [C.berry], 'none')],
  [/lemonade|smoothie|shake\b|cocktail|soda/i, recipe('icedGlass', [C.juice, C.gold], 'straw')],
  [/milk\b/i, recipe('bottle', [C.foam], 'none')],
  [/soup|stew|porridge|curry|noodle/i, BOWL],
  [/baguette|bagel|brioche|loaf/i, recipe('bake', [C.bread], 'none')],
];

/** FNV-1a. Deterministic, so that a name gets the same picture on every till. */
export function hash(text: string): number {
  let value = 2166136261;
  for (let i = 0; i < text.length; i++) {
    value = Math.imul(value ^ text.charCodeAt(i), 16777619);
  }
  return Math.abs(value);
}

/** The seed that varies a drawing's details, such as its colour, between products. */
export const seedOf = (name: string) => hash(name || 'product') % 100_000;

export function recipeFor(name: string, businessType: BusinessType): ArtRecipe {
  const find = (rules: Rules = []) => rules.find(([pattern]) => pattern.test(name))?.[1];
  const pool = FALLBACKS[businessType] ?? FALLBACKS.retail;
  return (
    find(RULES_BY_TYPE[businessType]) ?? find(RULES) ?? pool[hash(name) % pool.length] ?? CARTON
  );
}

const FOOD_VESSELS: ReadonlySet<Vessel> = new Set<Vessel>(['plate', 'bowl', 'toast', 'bake']);

export function tinted(recipe: ArtRecipe, seed: number): ArtRecipe {
  if (!FOOD_VESSELS.has(recipe.vessel)) return recipe;
  const [first, ...others] = recipe.bands;
  return { ...recipe, bands: [FOOD_TINTS[seed % FOOD_TINTS.length] ?? first, ...others] };
}
