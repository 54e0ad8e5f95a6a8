// Keyword rules per business type, tried before the general rules, and the fallback drawings.
import type { BusinessType } from '@shared/business';
import { C } from './colours';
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
  WATER,
} from './goods';

/**
 * Specific names come before general ones, since the first match wins: "Green apples" must be
 * tested before "apples", and "Red onions" before "onions". Matching only at the end lets "Tomato
 * Passata 700g" fall through to the bottle rules.
 */
const PRODUCE: Rules = [
  [endsWith('bananas?|plantains?'), recipe('bananas', ['#EDC445'])],
  [endsWith('avocados?'), recipe('avocado', ['#4F6B35'])],
  [endsWith('green apples|granny smith|pears?'), recipe('apples', ['#A9BF4B'])],
  [endsWith('apples?|nectarines|peaches|plums'), recipe('apples', ['#C8402F'])],
  [endsWith('tomato(?:es)?'), recipe('tomatoes', ['#D63F2B'])],
  [
    endsWith('oranges|clementines|mandarins|satsumas|grapefruits?|apricots'),
    recipe('citrus', ['#EE9226']),
  ],
  [endsWith('lemons?'), recipe('lemons', ['#F0CE45'])],
  [endsWith('limes?'), recipe('lemons', ['#83B04A'])],
  [endsWith('watermelons?'), recipe('watermelon', ['#E2504C'])],
  [endsWith('(?:green|white) grapes'), recipe('berries', ['#A8BF55'])],
  [endsWith('grapes|blueberries|blackberries|currants'), recipe('berries', ['#6A4378'])],
  [endsWith('strawberries'), recipe('strawberries', ['#D2303B'])],
  [endsWith('raspberries|redcurrants'), recipe('berries', ['#C2334A'])],
  [
    endsWith(
      'spinach|lettuce|kale|cabbage|rocket|chard|broccoli|celery|leeks?|parsley|coriander|basil',
    ),
    recipe('greens', ['#5C9A45']),
  ],
  [endsWith('carrots?'), recipe('roots', ['#E8842C'])],
  [endsWith('parsnips?|radish(?:es)?|beetroots?|turnips?'), recipe('roots', ['#B5527A'])],
  [endsWith('(?:sweet )?potato(?:es)?'), recipe('tubers', ['#CFA766'])],
  [endsWith('red onions?'), recipe('onions', ['#8E3B5C'])],
  [endsWith('onions?|shallots'), recipe('onions', ['#CF9148'])],
  [endsWith('cucumbers?|courgettes?'), recipe('cucumbers', ['#4E8A3C'])],
  [endsWith('green peppers?'), recipe('peppers', ['#5B9C40'])],
  [endsWith('(?:red|bell|sweet) peppers?|peppers'), recipe('peppers', ['#D23A2C'])],
  // The lookbehind excludes fried, boiled and scrambled eggs, which are dishes.
  [endsWith('(?<!ed )eggs'), recipe('eggs', ['#D9A878'])],
];

/**
 * Used by `MEDICINES` and by the separate painkiller rule for retail.
 */
const PILLS = kind('tablets', CARTON);
/**
 * Both a rule result and the fallback for clinics and pharmacies.
 */
const FIRST_AID = kind('firstAid', CARTON);
const OINTMENT = recipe('tube', ['#3F8F9B']);

/** Without these, "Cold tablets" would be drawn as iced coffee and "Mint lozenges" as tea. */
const MEDICINES: Rules = [
  [/ointment|cream\b|\bgel \d+ ?g\b/i, OINTMENT],
  [/lotion|sanitiser/i, kind('lotion', WATER)],
  [/syrup|antiseptic|drops|\bgel\b|ml\b/i, kind('remedy', WATER)],
  [/diaper|nappy|nappies/i, kind('nappies', CARTON)],
  [/sachet|salts|bandage|\bplaster/i, FIRST_AID],
  [/thermometer/i, recipe('thermometer', [C.porcelain])],
  [/tabs\b|caps\b|tablet|capsule|lozenge|vitamin|calcium|\d ?mg\b/i, PILLS],
];

/**
 * A clinic tries these before `MEDICINES`, whose patterns include any name with a size in ml.
 * "Syringe 5 ml" is therefore a syringe and not a bottle of remedy.
 */
const TREATMENTS: Rules = [
  [/syringe|injection|vaccin/i, recipe('syringe', [C.water])],
  [/\be[ck]g\b|cardiogram/i, recipe('ecgMonitor', [C.porcelain])],
  [/\biv\b|\bdrip\b|infusion/i, recipe('dripBag', [C.water])],
  [/nebuli[sz]/i, recipe('nebuliser', [C.porcelain])],
  [/blood (?:sugar|glucose)/i, recipe('glucoseMeter', [C.autoBlue])],
];

/**
 * Catches names that the general rules would draw as something else: "Shampoo" and "Furniture
 * polish" would become cars, and "Toothbrush" a paint brush. Car washes don't use this list, so
 * "Hand wash" is still a car there.
 */
const HOUSEHOLD: Rules = [
  [/(?:kitchen|toilet|loo) (?:roll|paper|tissue)|paper towel/i, recipe('roll', [C.porcelain])],
  [/(?:bin|refuse|rubbish|trash) (?:liner|bag|sack)/i, recipe('sack', [C.plastic])],
  [/washing powder|detergent|dishwasher|laundry/i, recipe('powder', [C.autoBlue])],
  [
    /washing-?up|shampoo|conditioner|(?:hand|body|face|mouth) ?wash|soap|shower gel/i,
    recipe('pump', ['#5FA08C']),
  ],
  [/cleaner|bleach|disinfectant|furniture polish/i, SPRAY],
  [/toothpaste|ointment|(?:hand|face|skin) cream/i, OINTMENT],
  [/(?:tooth|hair)brush/i, CARTON],
];

const SILVER = '#C3CAD1';
const DIAMOND = '#BFE0EC';

/**
 * The first band is the metal and the second, where there is one, the stone. Silver and platinum
 * come before the plain patterns, which assume gold, and the coloured stones come before the last
 * ring rule, which assumes a diamond. The word boundary before "ring" keeps "Earrings" out of the
 * ring rules.
 */
const JEWELLERY: Rules = [
  [/pendant|locket/i, recipe('necklace', [C.gold, DIAMOND])],
  [/silver.*(?:chain|necklace|anklet|bracelet)/i, recipe('necklace', [SILVER])],
  [/chain|necklace|anklet|bracelet/i, recipe('necklace', [C.gold])],
  [/(?:silver|platinum).*\b(?:ring|band)s?\b/i, recipe('ring', [SILVER])],
  [/\bbands?\b/i, recipe('ring', [C.gold])],
  [/ruby.*\bring\b/i, recipe('ring', [C.gold, '#C22845'])],
  [/emerald.*\bring\b/i, recipe('ring', [C.gold, '#2F9A63'])],
  [/sapphire.*\bring\b/i, recipe('ring', [C.gold, '#2F62B5'])],
  [/\brings?\b/i, recipe('ring', [C.gold, DIAMOND])],
  [/(?:silver|platinum).*\b(?:coin|bar)s?\b/i, recipe('coin', [SILVER])],
  [/\b(?:coin|bar)s?\b/i, recipe('coin', [C.gold])],
];

/**
 * Used for both colour ink and colour prints. `Ink` draws one cartridge per entry and `Prints` one
 * bar, with the colour as React key, so the entries must differ and must not exceed the four bar
 * heights.
 */
const INKS = ['#2B9FC4', '#C93A7C', '#E8BF3A'] as const;

/**
 * `/print/` is last because it is the broadest: "Poster printing" should be a frame and "Printer
 * paper" a ream. Glossy stock is tested before other paper to get its own label colour. A plain
 * print has a single band, which `Prints` shows as text without a chart.
 */
const PRINTING: Rules = [
  [/photo print|canvas|poster/i, FRAME],
  [/colou?r (?:ink|toner)/i, recipe('ink', INKS)],
  [/\bink\b|toner|cartridge/i, recipe('ink', ['#22272C'])],
  [/binding|booklet|brochure/i, recipe('booklet', [C.autoBlue])],
  [/laminat/i, recipe('prints', [C.plastic], 'shine')],
  [/glossy/i, recipe('ream', ['#5FA9C4'])],
  [/paper/i, recipe('ream', [C.leaf])],
  [/(?:print|cop(?:y|ies)).*colou?r/i, recipe('prints', INKS)],
  [/print|cop(?:y|ies)|scan/i, recipe('prints', [C.plastic])],
];

/**
 * Earlier rules decide names with two keywords: "Bed and breakfast" is a bed, and "Breakfast
 * buffet" a plate rather than a cloche. The boundaries around "spa" stop it matching inside words
 * such as "space".
 */
const HOTEL: Rules = [
  [/\bbed\b/i, recipe('bed', [C.autoBlue])],
  [/check-?(?:in|out)|\bkey\b/i, recipe('key', [C.gold])],
  [/breakfast/i, PLATE],
  [/room service|buffet|menu|lunch|dinner/i, recipe('cloche', [C.steel])],
  [/minibar|soft drink/i, COLA],
  [/laundry|towel/i, recipe('towels', ['#7FA6B8'])],
  [/massage|\bspa\b|sauna/i, recipe('towels', ['#A9C3A0'], 'leaf')],
  [/airport|taxi|transfer|parking/i, CAR],
];

/**
 * `recipeFor` tries the list for the business type before its food and general rules. A type
 * without an entry, such as `carwash`, goes straight on to those. The order of the spreads
 * matters: in retail, `HOUSEHOLD` precedes the tablet rule, so "Dishwasher tablets" is washing
 * powder; in a pharmacy it precedes `MEDICINES`, so "Mouthwash 250 ml" is a pump bottle.
 */
export const RULES_BY_TYPE: Partial<Record<BusinessType, Rules>> = {
  retail: [...PRODUCE, ...HOUSEHOLD, [/tablets|paracetamol|ibuprofen|aspirin/i, PILLS]],
  restaurant: [[/\brice\b|pasta/i, BOWL]],
  hardware: [[/cement|plaster\b|mortar|grout|compost/i, BREAD_BAG]],
  studio: [
    [/delivery/i, CARTON],
    [/\busb\b/i, recipe('usbStick', [C.autoBlue])],
  ],
  jewellery: JEWELLERY,
  printing: PRINTING,
  clinic: [...TREATMENTS, ...MEDICINES],
  pharmacy: [...HOUSEHOLD, ...MEDICINES],
  hotel: HOTEL,
};

/** For names that match no rule: generic drawings that can't be mistaken for another product. */
export const FALLBACKS: Readonly<Record<BusinessType, readonly ArtRecipe[]>> = {
  restaurant: [PLATE],
  retail: [CARTON, BREAD_BAG],
  hardware: [CARTON],
  studio: [CAMERA],
  carwash: [CAR],
  printing: [CARTON],
  jewellery: [recipe('giftBox', ['#7A2E43'])],
  clinic: [FIRST_AID],
  pharmacy: [FIRST_AID],
  hotel: [recipe('bell', [C.gold])],
};
