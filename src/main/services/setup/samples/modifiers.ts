// Sample modifier groups for drinks, car washes and studio sittings.

interface SampleModifier {
  /**
   * Seeding passes the name on unchanged, and it is what staff would read. No two modifiers in one
   * group share a name here.
   */
  name: string;
  /**
   * A signed amount in the shop's currency, so it may be negative: the small cup has -0.4. Seeding
   * stores it without conversion, which is why drinks use fractions while car washes and sittings
   * use hundreds.
   */
  priceDelta: number;
  /**
   * Either `true` or left out. No group below marks more than one default, each required group
   * marks one, and the default's `priceDelta` is 0 every time.
   */
  isDefault?: true;
}

/**
 * `seedGroups` spreads the whole object into `upsertModifierGroup`, so these field names must keep
 * matching what that function accepts.
 */
export interface SampleGroup {
  name: string;
  /**
   * Also decides the minimum when `minSelect` is left out. Setting both allows a group that isn't
   * required and still has a minimum of 1, as "Temperature" does.
   */
  required: boolean;
  /** Defaults to 1 for a required group, otherwise 0. */
  minSelect?: number;
  /**
   * Has no default, so each group states it. Keep it at or above the minimum, including the
   * derived 1 of a required group.
   */
  maxSelect: number;
  modifiers: readonly SampleModifier[];
}

/** Products in these categories get their business type's modifier groups. */
export const CUSTOMISABLE: ReadonlySet<string> = new Set([
  'Coffee',
  'Tea',
  'Sittings',
  'Wash Packages',
  'Exterior & Detailing',
]);

/**
 * The fallback set: `seedModifiers` uses it for any type with modifiers other than car washes and
 * studios. Array order becomes `sort`. The minimums work out as 1, 1, 0, 0, 1, and seed.test.ts
 * checks both the order and these values.
 */
export const DRINK_GROUPS: readonly SampleGroup[] = [
  {
    name: 'Cup Size',
    required: true,
    maxSelect: 1,
    modifiers: [
      { name: 'Small 8oz', priceDelta: -0.4 },
      { name: 'Regular 12oz', priceDelta: 0, isDefault: true },
      { name: 'Large 16oz', priceDelta: 0.8 },
    ],
  },
  {
    name: 'Milk & Plant Bases',
    required: true,
    maxSelect: 1,
    modifiers: [
      { name: 'Whole Milk', priceDelta: 0, isDefault: true },
      { name: 'Skim Milk', priceDelta: 0 },
      { name: 'Oat Milk', priceDelta: 0.8 },
      { name: 'Almond Milk', priceDelta: 0.75 },
      { name: 'Coconut Milk', priceDelta: 0.75 },
      { name: 'Organic Soy', priceDelta: 0.6 },
    ],
  },
  {
    name: 'Espresso Shots',
    required: false,
    maxSelect: 4,
    modifiers: [
      { name: 'Extra Shot', priceDelta: 1.2 },
      { name: 'Swiss Decaf', priceDelta: 0 },
      { name: 'Single Origin', priceDelta: 1 },
    ],
  },
  {
    name: 'Flavour Syrups',
    required: false,
    maxSelect: 3,
    modifiers: [
      { name: 'Madagascar Vanilla', priceDelta: 0.5 },
      { name: 'Salted Caramel', priceDelta: 0.5 },
      { name: 'Hazelnut Praline', priceDelta: 0.5 },
    ],
  },
  {
    name: 'Temperature',
    required: false,
    minSelect: 1,
    maxSelect: 1,
    modifiers: [
      { name: 'Standard 145°F', priceDelta: 0, isDefault: true },
      { name: 'Extra Hot 165°F', priceDelta: 0 },
    ],
  },
];

/**
 * Goes on "Wash Packages" and "Exterior & Detailing" products, the names listed in `CUSTOMISABLE`.
 * The minimums work out as 1, 0, 0, so vehicle size is the one choice that must be made.
 */
export const CARWASH_GROUPS: readonly SampleGroup[] = [
  {
    name: 'Vehicle Size',
    required: true,
    maxSelect: 1,
    modifiers: [
      { name: 'Hatchback', priceDelta: 0, isDefault: true },
      { name: 'Sedan', priceDelta: 300 },
      { name: 'SUV / Van', priceDelta: 700 },
      { name: 'Pickup / Double Cab', priceDelta: 900 },
    ],
  },
  {
    name: 'Add-ons',
    required: false,
    maxSelect: 4,
    modifiers: [
      { name: 'Tyre shine', priceDelta: 700 },
      { name: 'Air freshener', priceDelta: 450 },
      { name: 'Wax boost', priceDelta: 1200 },
      { name: 'Rain repellent', priceDelta: 1500 },
    ],
  },
  {
    name: 'Turnaround',
    required: false,
    maxSelect: 1,
    modifiers: [
      { name: 'Standard queue', priceDelta: 0, isDefault: true },
      { name: 'Priority bay', priceDelta: 1000 },
    ],
  },
];

/**
 * Of the studio's categories, `CUSTOMISABLE` lists just "Sittings", so prints, frames and
 * retouching get none of these groups. The minimums work out as 1, 1, 0.
 */
export const STUDIO_GROUPS: readonly SampleGroup[] = [
  {
    name: 'Backdrop',
    required: true,
    maxSelect: 1,
    modifiers: [
      { name: 'White seamless', priceDelta: 0, isDefault: true },
      { name: 'Grey seamless', priceDelta: 0 },
      { name: 'Coloured paper', priceDelta: 500 },
      { name: 'Outdoor set', priceDelta: 1500 },
    ],
  },
  {
    name: 'People in Frame',
    required: true,
    maxSelect: 1,
    modifiers: [
      { name: '1 person', priceDelta: 0, isDefault: true },
      { name: '2 people', priceDelta: 1200 },
      { name: '3 to 5 people', priceDelta: 2500 },
      { name: '6 or more', priceDelta: 4500 },
    ],
  },
  {
    name: 'Extras',
    required: false,
    maxSelect: 3,
    modifiers: [
      { name: 'Hair & makeup', priceDelta: 3500 },
      { name: 'Wardrobe change', priceDelta: 1500 },
      { name: 'Rush edit', priceDelta: 2000 },
    ],
  },
];
