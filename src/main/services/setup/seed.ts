// Fills a new business with the sample catalogue and the sample floor of its type.
import { type BusinessProfile, type BusinessType, profileFor } from '@shared/business';
import { twoDigits } from '@shared/numbers';
import type { Seeded } from '@shared/routes/seed';
import { sql, transaction } from '../../database/sql';
import { upsertCategory } from '../catalogue/categories';
import { recipeJson } from '../catalogue/materials';
import { upsertModifierGroup } from '../catalogue/modifiers';
import { upsertProduct } from '../catalogue/product-save';
import { addFloors } from '../floor/runs';
import { upsertTable } from '../floor/tables';
import { CATALOGUES } from './samples';
import { FLOORS, ROOM_KINDS } from './samples/floors';
import { JEWELLERY_RATES } from './samples/jewellery';
import {
  CARWASH_GROUPS,
  CUSTOMISABLE,
  DRINK_GROUPS,
  type SampleGroup,
  STUDIO_GROUPS,
} from './samples/modifiers';
import type { SampleItem } from './samples/types';

/**
 * Stock figure for items that state none, in a business type that doesn't track stock. Types that
 * do track start at `OPENING_STOCK` instead.
 */
const UNTRACKED_STOCK = 999;
const OPENING_STOCK = 50;
const LOW_STOCK = 10;

/** Seeds all of the type's samples in one transaction. An unknown type gets the retail samples. */
export function seedCatalogue(businessType: string, userId: string): Seeded {
  const profile = profileFor(businessType);
  // Looks up by `profile.id`, not by the requested type, because an unknown type has no catalogue
  // under its own name.
  const catalogue = CATALOGUES[profile.id];
  // Rows store the requested type, even an unknown one.
  const type = (businessType || 'both') as BusinessType | 'both';
  // `completeSetup` calls this inside its own transaction and `seedFloor` opens another within
  // this one, so `transaction` has to support nesting. An error anywhere in here undoes groups,
  // categories, products and floor together.
  return transaction(() => {
    // Groups come first because products store their ids. For a type without modifiers the list is
    // empty, so even a customisable category gets none.
    const groups = profile.usesModifiers ? seedModifiers(profile.id, userId) : [];
    // Maps item names to product ids for the recipes, and its size is the product count returned.
    // A repeated name would overwrite the earlier id and lower the count.
    const productIds = new Map<string, string>();
    for (const [sort, { name, items }] of catalogue.entries()) {
      const category = upsertCategory({ name, businessType: type, sort }, userId);
      // "Wash Packages" gives WAS, so its first item becomes WAS-001. Numbering restarts in each
      // category, so two categories with the same first three letters would clash and fail the
      // whole seeding.
      const prefix = name.slice(0, 3).toUpperCase();
      for (const [position, item] of items.entries()) {
        const product = upsertProduct(
          {
            ...productOf(item, profile),
            sku: `${prefix}-${String(position + 1).padStart(3, '0')}`,
            categoryId: category.id,
            businessType: type,
            modifierGroupIds: CUSTOMISABLE.has(name) ? groups : [],
          },
          userId,
        );
        productIds.set(item.name, product.id);
      }
    }
    for (const { items } of catalogue) storeRecipes(items, productIds);
    // Rates bypass `productIds`, so they are missing from the returned count.
    if (profile.jewellery) seedRates(type, userId);
    if (profile.register === 'floor') seedFloor(businessType, userId);
    return { categories: catalogue.length, products: productIds.size };
  });
}

function productOf(item: SampleItem, profile: BusinessProfile) {
  // Without a location, the empty array leaves all three parts `undefined`.
  const [shelfRack, shelfRow, shelfCol] = item.at ?? [];
  return {
    name: item.name,
    barcode: item.barcode,
    price: item.price,
    cost: item.cost,
    unit: item.unit,
    stockQty: item.stock ?? (profile.tracksStock ? OPENING_STOCK : UNTRACKED_STOCK),
    lowStock: item.low ?? LOW_STOCK,
    trackStock: !item.service && (profile.tracksStock || item.stock !== undefined),
    material: item.material,
    jewel: item.jewel,
    // Jewellery prices always exclude tax, regardless of the shop's setting.
    taxInclusive: item.jewel && (0 as const),
    shelfRack,
    shelfRow,
    shelfCol,
  };
}

/** Runs after all products exist, because recipes refer to other products by id. */
function storeRecipes(items: readonly SampleItem[], productIds: ReadonlyMap<string, string>): void {
  for (const { name, uses = [] } of items) {
    const productId = productIds.get(name);
    const recipe = uses.map(([material, qty]) => ({ productId: productIds.get(material), qty }));
    // Items without a recipe are skipped, so their row stays as `upsertProduct` left it.
    if (!productId || recipe.length === 0) continue;
    sql('UPDATE products SET recipe = ? WHERE id = ?').run(
      recipeJson(recipe, productId),
      productId,
    );
  }
}

function seedRates(businessType: BusinessType | 'both', userId: string): void {
  for (const [purity, rate] of JEWELLERY_RATES) {
    // No SKU or category is passed. `material` marks the row as not for sale by itself, and
    // `jewel.rateOf` ties it to its purity.
    upsertProduct(
      {
        name: `Rate · ${purity}`,
        price: rate,
        cost: 0,
        unit: 'g',
        trackStock: false,
        businessType,
        material: true,
        jewel: { rateOf: purity },
      },
      userId,
    );
  }
}

/** Creates the type's modifier groups and returns their ids. */
function seedModifiers(type: BusinessType, userId: string): string[] {
  if (type === 'carwash') return seedGroups(CARWASH_GROUPS, userId);
  if (type === 'studio') return seedGroups(STUDIO_GROUPS, userId);
  // Every other type whose profile uses modifiers gets the drink groups.
  return seedGroups(DRINK_GROUPS, userId);
}

function seedGroups(groups: readonly SampleGroup[], userId: string): string[] {
  return groups.map((group, sort) => {
    // An explicit `minSelect` wins, even 0, because `??` replaces just a missing value.
    // "Temperature" keeps its 1 although it isn't required.
    const minSelect = group.minSelect ?? (group.required ? 1 : 0);
    const modifiers = [...group.modifiers];
    // The derived values follow the spread so that they override the group's own. The ids come
    // back in array order, which is also the display order.
    return upsertModifierGroup({ ...group, minSelect, modifiers, sort }, userId).id;
  });
}

/** Creates the type's sample tables or rooms and returns how many were created. */
export function seedFloor(businessType: string, userId: string): number {
  const profile = profileFor(businessType);
  // A profile with `roomFloors` gets numbered rooms, any other gets zones of tables or bays. The
  // transaction makes it all or nothing: one refused code undoes the spaces created before it.
  return transaction(() => (profile.roomFloors ? seedRooms : seedZones)(profile, userId));
}

function seedRooms({ defaultCapacity }: BusinessProfile, userId: string): number {
  return ROOM_KINDS.reduce((created, kind, index) => {
    // One floor per room kind: index 0 fills floor 1, index 1 fills floor 2. `kind` is spread last
    // below, so it can override any of these defaults.
    const floor = { floors: 1, roomsPerFloor: 6, startFloor: index + 1, capacity: defaultCapacity };
    // Counts what `addFloors` reports as created, so a repeated run over existing rooms returns 0.
    return created + addFloors({ ...floor, ...kind }, userId).length;
  }, 0);
}

function seedZones(profile: BusinessProfile, userId: string): number {
  const spaceLabel = profile.space.one;
  // A type without a sample floor gets one zone of six, named after its first default zone. A
  // space called "Table" gives the codes T01 to T06.
  const zones = FLOORS[profile.id] ?? [
    {
      zone: profile.defaultZones[0] ?? 'Main',
      prefix: spaceLabel.charAt(0).toUpperCase(),
      count: 6,
      seats: profile.defaultCapacity,
    },
  ];
  // Runs on across zones, so it serves as both the display order and the final count. Zones of 4
  // and 3 spaces get 0 to 6 and return 7.
  let sort = 0;
  for (const { zone, prefix, count, seats } of zones) {
    for (let number = 1; number <= count; number++) {
      const code = prefix + twoDigits(number);
      // Passes no id, so a code that is already on the board is refused rather than updated.
      upsertTable({ code, name: `${spaceLabel} ${code}`, zone, seats, sort }, userId);
      sort += 1;
    }
  }
  return sort;
}

export function hasCatalogue(): boolean {
  // Any product counts, including one added by hand; categories alone don't.
  return sql('SELECT 1 FROM products LIMIT 1').get() !== undefined;
}
