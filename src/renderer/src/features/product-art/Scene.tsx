// Maps a recipe to its drawing, and draws the shadow beneath it.
import type { ComponentType } from 'react';
import { Bagel, Biscuits, Bites, ChocolateBar, Croissant, Tart } from './bakery';
import { cup } from './Cup';
import { Medicine, Nappies, Syringe, Thermometer } from './care';
import { DripBag, EcgMonitor, GlucoseMeter, Nebuliser } from './clinic';
import { Bake, Bowl, Fries, Plate, Toast } from './food';
import { Apples, Bananas, Berries, Citrus, Lemons, Strawberries, Watermelon } from './fruit';
import { Canister, Car, Cloth, Freshener, Motorcycle, Wipers } from './garage';
import type { Kind, Vessel } from './goods';
import { Bed, Bell, Cloche, Key, Towels } from './hotel';
import { Powder, Pump, Roll, Sack, Tube } from './household';
import { Coin, GiftBox, Necklace, Ring } from './jewels';
import { Bag, Bottle, Can, Carton, Jar, Spray, Tin } from './packs';
import { type DrawingProps, oval } from './paint';
import { Booklet, Ink, Prints, Ream } from './paper';
import {
  Hammer,
  PaintBrush,
  PipeElbow,
  Pipes,
  Saw,
  Screwdriver,
  Socket,
  SpiritLevel,
  TapeMeasure,
  TapeRoll,
  Tool,
} from './tools';
import {
  Avocado,
  Cucumbers,
  Eggs,
  Greens,
  Onions,
  Peas,
  Peppers,
  Roots,
  Tomatoes,
  Tubers,
} from './vegetables';
import { Album, Bulb, Camera, Frame, Plank, Spool, UsbStick } from './wares';

/**
 * The Record type demands an entry for every vessel and kind, so adding one to either union
 * without a drawing fails to compile. The `cup` calls belong at module level: a component created
 * during render would be a new type each time and React would remount it. Several kinds may share
 * a drawing, as `tablets` and `firstAid` do; Medicine then tells them apart by `recipe.kind`.
 */
const DRAWINGS: Readonly<Record<Vessel | Kind, ComponentType<DrawingProps>>> = {
  tallGlass: cup('tallGlass'),
  icedGlass: cup('icedGlass'),
  mug: cup('mug'),
  espresso: cup('espresso'),
  teacup: cup('teacup'),
  plate: Plate,
  bowl: Bowl,
  toast: Toast,
  bake: Bake,
  fries: Fries,
  apples: Apples,
  citrus: Citrus,
  tomatoes: Tomatoes,
  bananas: Bananas,
  greens: Greens,
  peppers: Peppers,
  cucumbers: Cucumbers,
  avocado: Avocado,
  roots: Roots,
  tubers: Tubers,
  onions: Onions,
  berries: Berries,
  strawberries: Strawberries,
  lemons: Lemons,
  watermelon: Watermelon,
  peas: Peas,
  eggs: Eggs,
  bottle: Bottle,
  can: Can,
  bag: Bag,
  spray: Spray,
  tin: Tin,
  carton: Carton,
  roll: Roll,
  pump: Pump,
  powder: Powder,
  sack: Sack,
  tube: Tube,
  jar: Jar,
  chocolateBar: ChocolateBar,
  camera: Camera,
  frame: Frame,
  car: Car,
  tool: Tool,
  hammer: Hammer,
  plank: Plank,
  spool: Spool,
  bulb: Bulb,
  usbStick: UsbStick,
  syringe: Syringe,
  thermometer: Thermometer,
  ecgMonitor: EcgMonitor,
  dripBag: DripBag,
  nebuliser: Nebuliser,
  glucoseMeter: GlucoseMeter,
  ring: Ring,
  necklace: Necklace,
  coin: Coin,
  giftBox: GiftBox,
  prints: Prints,
  ream: Ream,
  ink: Ink,
  booklet: Booklet,
  bell: Bell,
  bed: Bed,
  key: Key,
  cloche: Cloche,
  towels: Towels,
  bagel: Bagel,
  croissant: Croissant,
  biscuits: Biscuits,
  bites: Bites,
  tart: Tart,
  screwdriver: Screwdriver,
  saw: Saw,
  tapeMeasure: TapeMeasure,
  spiritLevel: SpiritLevel,
  paintBrush: PaintBrush,
  tapeRoll: TapeRoll,
  pipes: Pipes,
  elbow: PipeElbow,
  socket: Socket,
  fixings: Carton,
  batteries: Carton,
  tablets: Medicine,
  firstAid: Medicine,
  nappies: Nappies,
  remedy: Bottle,
  lotion: Pump,
  album: Album,
  motorcycle: Motorcycle,
  canister: Canister,
  cloth: Cloth,
  wipers: Wipers,
  freshener: Freshener,
};

/**
 * Callers can't pass `contents`, because it is derived here from the recipe's first band.
 */
export function Scene(props: Omit<DrawingProps, 'contents'>) {
  // A kind overrides the drawing but not the shadow, which depends on the vessel alone. A recipe
  // with kind `remedy` is drawn as a Bottle whatever its vessel.
  const { vessel, kind = vessel, bands } = props.recipe;
  const Drawing = DRAWINGS[kind];
  return <Drawing {...props} contents={bands[0]} />;
}

/**
 * Vessels whose drawings need the broader shadow. Kinds don't belong here, since Contact never
 * sees them.
 */
const WIDE: ReadonlySet<Vessel> = new Set<Vessel>([
  'car',
  'plank',
  'carton',
  'frame',
  'apples',
  'citrus',
  'tomatoes',
  'bananas',
  'avocado',
  'tubers',
  'onions',
  'lemons',
  'strawberries',
  'watermelon',
  'peppers',
  'cucumbers',
  'peas',
  'eggs',
  'ream',
  'ink',
  'bed',
  'towels',
  'cloche',
  'bell',
]);
/**
 * Exceptions to the usual floor at y = 96. The plate's lower edge is at 72 + 15 = 87, so a shadow
 * centred on 84, which reaches about 90, just shows beneath it.
 */
const FLOOR_Y: Partial<Record<Vessel, number>> = { plate: 84, toast: 92 };

/** The contact shadow where the object meets the floor. */
export function Contact({ vessel }: { vessel: Vessel }) {
  // Drawings that should stand on the floor have to end near y = 96, or they seem to float above
  // their shadow.
  const y = FLOOR_Y[vessel] ?? 96;
  // The outer ellipse is 1.25 times as wide: 45 units either way for a wide vessel, 32.5 for the
  // others. The darker inner one makes the edge look soft without a blur filter. Both sit slightly
  // right of the centre at 60.
  const r = WIDE.has(vessel) ? 36 : 26;
  return (
    <>
      <path d={oval(63, y, r * 1.25, r * 0.24)} fill="#3A2A1C" opacity={0.1} />
      <path d={oval(61.5, y, r * 0.82, r * 0.15)} fill="#2A1B10" opacity={0.2} />
    </>
  );
}
