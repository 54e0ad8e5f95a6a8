// Chooses the drawing for a product without a photo, by matching keywords in its name.
import type { BusinessType } from '@shared/business';
import { C, FOOD_TINTS } from './colours';
import {
  type ArtRecipe,
  BOWL,
  BREAD_BAG,
  CAMERA,
  CAR,
  CARTON,
  COLA,
  endsWith,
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
const WHITE_COFFEE = recipe('mug', [C.coffee, C.milk], 'foam');
const TOOL = recipe('tool', [C.steel]);
const BULB = recipe('bulb', [C.gold]);
const PAINT_TIN = recipe('tin', [C.paint]);
const SPOOL = recipe('spool', [C.darkSteel]);
const LOAF = recipe('bake', [C.bread], 'none');
const MUFFIN = recipe('bake', [C.pastry], 'berry');
const JUICE = recipe('bottle', [C.juice], 'none');
const LATTE = recipe('tallGlass', [C.coffee, C.latte, C.foam], 'foam');

/**
 * Tried before `RULES`, where a flavour would otherwise win: "Ginger biscuits" and "Green peas"
 * would be drawn as tea. The food must end the name, so that "Biscuit latte" is still a drink.
 */
const FOODS: Rules = [
  [endsWith('biscuits?|cookies?|crackers'), kind('biscuits', LOAF)],
  [endsWith('bagels?'), kind('bagel', LOAF)],
  [endsWith('croissants?|pastry|pastries'), kind('croissant', LOAF)],
  [endsWith('scones?|macaroons?|bites'), kind('bites', MUFFIN)],
  [endsWith('muffins?|cupcakes?'), MUFFIN],
  [endsWith('(?:choc(?:olate)?|candy) bars?|dark chocolate'), recipe('chocolateBar', [C.choc])],
  [endsWith('jams?|jelly|preserves?'), recipe('jar', [C.berry])],
  [endsWith('marmalade|honey'), recipe('jar', [C.juice])],
  [endsWith('peas'), recipe('peas', ['#6BA644'])],
  [endsWith('fries'), recipe('fries', [C.gold])],
  [endsWith('salad(?: bowl)?|veggie plate'), recipe('bowl', [C.pastry, '#7DAE52'], 'leaf')],
  [endsWith('juices?'), JUICE],
  [endsWith('(?:brew|coffee|latte|tea) can'), recipe('can', [C.caramel], 'none')],
];

/**
 * The first match wins, so order matters: drinks, then each business type, then food. Car-wash
 * fluids precede the services so that "Screen wash" is a bottle and not a car. Keywords also match
 * inside words ("Peppermint"), except where `\b` prevents a false match ("sliced" for "iced").
 */
const RULES: Rules = [
  [/espresso|ristretto/i, recipe('espresso', [C.espresso], 'foam')],
  [/\b(?:iced|cold)\b(?!.?press)/i, recipe('icedGlass', [C.coffee, C.latte, C.milk], 'straw')],
  [/macchiato|caramel/i, recipe('tallGlass', [C.caramel, C.milk, C.foam], 'foam')],
  [/mocha|chocolate/i, recipe('tallGlass', [C.choc, C.coffee, C.foam], 'foam')],
  [/flat white|cortado/i, WHITE_COFFEE],
  [/cappu|latte(?!r)|cort/i, LATTE],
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
  [/wash(?!ing-up|ers)|shampoo/i, { ...CAR, garnish: 'foam' }],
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
  [/screw|nail|bolt|washers|anchor|wall plug|fixing|fastener/i, kind('fixings', CARTON)],
  [/batteries/i, kind('batteries', CARTON)],
  [/sandpaper/i, CARTON],
  [/socket|outlet|switch/i, kind('socket', BULB)],
  [/bulb|\bled\b/i, BULB],
  [/tabs\b|caps\b|tablet|capsule|sachet|salts|lozenge|bandage|diaper|plaster/i, CARTON],
  [/syrup|lotion|sanitiser|antiseptic|drops|\bgel\b/i, WATER],
  [/water|sparkling/i, WATER],
  [/cola|\bcan\b/i, COLA],
  [/juice|orange/i, JUICE],
  [/\boil/i, recipe('bottle', ['#C2AB33'], 'none')],
  [/passata|ketchup/i, recipe('bottle', ['#C8402F'], 'none')],
  [/sauce/i, recipe('bottle', [C.caramel], 'none')],
  // After drinks and oils, whose names also contain sizes in ml.
  [/ml\b/i, WATER],
  [/rice|pasta|flour|\bbags?\b|beans/i, BREAD_BAG],
  [/muffin|scone|macaroon|bites|cookie/i, MUFFIN],
  [/quiche/i, kind('tart', LOAF)],
  [/bagel/i, kind('bagel', LOAF)],
  [/croissant/i, kind('croissant', LOAF)],
  [/bread|banana|financier|pastry/i, LOAF],
  [/avocado.*toast/i, recipe('toast', [C.bread, '#9DB950'], 'leaf')],
  [/toast|sandwich|tartine/i, recipe('toast', [C.bread], 'leaf')],
  [/acai/i, recipe('bowl', [C.pastry, '#6A4378'], 'leaf')],
  [/parfait|yogh?urt/i, recipe('bowl', [C.pastry, C.foam], 'leaf')],
  [/bowl|salad|quinoa|hummus|veggie|spinach|energy/i, BOWL],
  [/fries|plate|egg|butter/i, PLATE],
  [/coffee|brew|roast/i, WHITE_COFFEE],
  [/\b(?:beer|lager|cider|ale)s?\b/i, recipe('tallGlass', [C.juice, C.gold, C.foam], 'foam')],
  [/\bwines?\b|prosecco|champagne/i, recipe('bottle', [C.berry], 'none')],
  [/lemonade|smoothie|shake\b|cocktail|soda/i, recipe('icedGlass', [C.juice, C.gold], 'straw')],
  [/milk\b/i, recipe('bottle', [C.foam], 'none')],
  [/soup|stew|porridge|curry|noodle/i, BOWL],
  [/baguette|brioche|loaf/i, LOAF],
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
  const find = (rules: Rules = [], text = name) =>
    rules.find(([pattern]) => pattern.test(text))?.[1];
  // "Tea with honey" is tea, not a jar of honey.
  const withoutExtras = name.replace(/ with .*/i, '');
  const matched = find(RULES_BY_TYPE[businessType]) ?? find(FOODS, withoutExtras) ?? find(RULES);
  const pool = FALLBACKS[businessType] ?? FALLBACKS.retail;
  return matched ?? pool[hash(name) % pool.length] ?? CARTON;
}

const FOOD_VESSELS: ReadonlySet<Vessel> = new Set<Vessel>(['plate', 'bowl', 'toast', 'bake']);

export function tinted(recipe: ArtRecipe, seed: number): ArtRecipe {
  if (!FOOD_VESSELS.has(recipe.vessel)) return recipe;
  const [first, ...others] = recipe.bands;
  return { ...recipe, bands: [FOOD_TINTS[seed % FOOD_TINTS.length] ?? first, ...others] };
}
