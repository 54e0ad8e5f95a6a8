// The editor's form values, and the requests and codes that follow from them.
import type { BusinessProfile } from '@shared/business';
import { twoDigits } from '@shared/numbers';
import type { RoomBulkPatch, Table, TableInput } from '@shared/routes/tables';
import {
  type FeatureDraft,
  numberOr,
  type PriceTexts,
  parsePricing,
  pricingOf,
} from '../../../features/spaces';

export interface EditorTarget {
  /** The space to edit; null to add spaces. */
  table: Table | null;
  /** The zones on the board. */
  zones: readonly string[];
  /** The zone whose Add button was pressed. */
  zone?: string;
}

export type Way = 'floors' | 'one' | 'run';

export interface LayoutValues {
  way: Way;
  code: string;
  name: string;
  zone: string;
  seats: number;
  prefix: string;
  count: number;
  startAt: number;
  startFloor: number;
  prices: PriceTexts;
  features: FeatureDraft;
}

export interface FloorCounts {
  floors: number;
  roomsPerFloor: number;
}

export const MAX_START_FLOOR = 99;

/** The floor above the highest one named on the board. */
function nextFloor(zones: readonly string[]): number {
  const numbers = zones.map((zone) => Number(zone.match(/\d+/)?.[0] ?? 0));
  return Math.min(MAX_START_FLOOR, Math.max(0, ...numbers) + 1);
}

export function initialValues(target: EditorTarget, profile: BusinessProfile): LayoutValues {
  const { table, zones, zone } = target;
  return {
    way: profile.roomFloors && !table ? 'floors' : 'one',
    code: table?.code ?? '',
    name: table?.name ?? '',
    zone: table?.zone ?? zone ?? zones[0] ?? profile.defaultZones[0] ?? 'Main',
    seats: table?.seats ?? profile.defaultCapacity,
    prefix: profile.space.one.charAt(0).toUpperCase(),
    count: 6,
    startAt: 1,
    startFloor: nextFloor(zones),
    prices: pricingOf(table),
    features: table?.features ?? {},
  };
}

export const zoneOf = ({ zone }: LayoutValues) => zone.trim() || 'Main';
export const prefixOf = ({ prefix }: LayoutValues) => prefix.trim() || 'T';
export const runCode = (values: LayoutValues, number: number) =>
  prefixOf(values) + twoDigits(number);
export const roomCode = (floor: number, room: number) => `${floor || 'G'}${twoDigits(room)}`;

/** "T01 to T06" */
export const codeRange = (tables: readonly Table[]) =>
  `${tables[0]?.code} to ${tables.at(-1)?.code}`;

export const roomDetails = ({ prices, features }: LayoutValues) => ({
  ...parsePricing(prices),
  features: { ...features, ac: features.ac ?? undefined },
});

export function toTableInput(
  values: LayoutValues,
  table: Table | null,
  profile: BusinessProfile,
): TableInput {
  const code = values.code.trim().toUpperCase();
  return {
    id: table?.id,
    code,
    name: values.name.trim() || `${profile.space.one} ${code}`,
    zone: zoneOf(values),
    seats: values.seats,
    sort: table?.sort ?? 0,
    ...(profile.roomFloors && roomDetails(values)),
  };
}

/** Holds only what was typed or chosen, so that each room keeps everything else. */
export function toBulkPatch(prices: PriceTexts | null, chosen: FeatureDraft | null): RoomBulkPatch {
  const typed = Object.entries(prices ?? {}).filter(([, text]) => text.trim());
  const { extras = [], ...features } = chosen ?? {};
  return {
    ...Object.fromEntries(typed.map(([price, text]) => [price, numberOr(text)])),
    ...(chosen && { features }),
    ...(extras.length > 0 && { addExtras: extras }),
  };
}
