// The recipe types, and the recipes that several rules share.
import { C } from './colours';

export type Vessel =
  // Drinks and dishes.
  | 'tallGlass'
  | 'icedGlass'
  | 'mug'
  | 'espresso'
  | 'teacup'
  | 'plate'
  | 'bowl'
  | 'toast'
  | 'bake'
  | 'fries'
  // Fresh produce.
  | 'apples'
  | 'citrus'
  | 'tomatoes'
  | 'bananas'
  | 'greens'
  | 'peppers'
  | 'cucumbers'
  | 'avocado'
  | 'roots'
  | 'tubers'
  | 'onions'
  | 'berries'
  | 'strawberries'
  | 'lemons'
  | 'watermelon'
  | 'peas'
  | 'eggs'
  // Packaged goods.
  | 'bottle'
  | 'can'
  | 'bag'
  | 'spray'
  | 'tin'
  | 'carton'
  | 'roll'
  | 'pump'
  | 'powder'
  | 'sack'
  | 'tube'
  | 'jar'
  | 'chocolateBar'
  // Specific to one business type.
  | 'camera'
  | 'frame'
  | 'car'
  | 'tool'
  | 'hammer'
  | 'plank'
  | 'spool'
  | 'bulb'
  | 'usbStick'
  | 'syringe'
  | 'thermometer'
  | 'ecgMonitor'
  | 'dripBag'
  | 'nebuliser'
  | 'glucoseMeter'
  | 'ring'
  | 'necklace'
  | 'coin'
  | 'giftBox'
  | 'prints'
  | 'ream'
  | 'ink'
  | 'booklet'
  | 'bell'
  | 'bed'
  | 'key'
  | 'cloche'
  | 'towels';

/** A more specific drawing that replaces the vessel's own, such as "saw" for the vessel "tool". */
export type Kind =
  | 'bagel'
  | 'croissant'
  | 'biscuits'
  | 'bites'
  | 'tart'
  | 'screwdriver'
  | 'saw'
  | 'tapeMeasure'
  | 'spiritLevel'
  | 'paintBrush'
  | 'tapeRoll'
  | 'pipes'
  | 'elbow'
  | 'socket'
  | 'fixings'
  | 'batteries'
  | 'tablets'
  | 'firstAid'
  | 'nappies'
  | 'remedy'
  | 'lotion'
  | 'album'
  | 'motorcycle'
  | 'canister'
  | 'cloth'
  | 'wipers'
  | 'freshener';

export type Garnish = 'foam' | 'steam' | 'straw' | 'leaf' | 'berry' | 'shine' | 'none';

export interface ArtRecipe {
  vessel: Vessel;
  /** Layers of colour. The first one is at the bottom. */
  bands: readonly [string, ...string[]];
  garnish?: Garnish;
  kind?: Kind;
}

export type Rules = readonly (readonly [pattern: RegExp, ArtRecipe])[];

export const recipe = (
  vessel: Vessel,
  bands: ArtRecipe['bands'],
  garnish?: Garnish,
): ArtRecipe => ({ vessel, bands, garnish });

export const kind = (name: Kind, base: ArtRecipe): ArtRecipe => ({ ...base, kind: name });

/**
 * Matches a keyword only at the end of a name, ignoring a trailing size or unit: "Gala Apples 1kg"
 * matches "apples", but "Apple juice" does not.
 */
export const endsWith = (words: string) =>
  new RegExp(`\\b(?:${words})(?=\\W*(?:$|\\d|[(,]|x ?\\d|per |each|loose|kg|pack))`, 'i');

export const CARTON = recipe('carton', [C.card]);
export const WATER = recipe('bottle', [C.water], 'none');
export const BREAD_BAG = recipe('bag', [C.bread], 'none');
export const COLA = recipe('can', [C.cola], 'none');
export const SPRAY = recipe('spray', [C.autoBlue]);
export const FRAME = recipe('frame', [C.card]);
export const CAR = recipe('car', [C.autoBlue]);
export const CAMERA = recipe('camera', [C.plastic]);
export const BOWL = recipe('bowl', [C.pastry], 'leaf');
export const PLATE = recipe('plate', [C.pastry], 'none');
