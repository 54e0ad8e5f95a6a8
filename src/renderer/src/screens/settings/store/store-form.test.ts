import { expect, it } from 'vitest';
import { toStoreForm, toStorePatch } from './store-form';

it.each([
  ['tipPresets', '10, abc, -5, 12.5', [10, 12.5]],
  ['tipPresets', '15,,20', [15, 0, 20]],
  ['taxRate', '', 0],
  ['taxRate', '7.5', 7.5],
  ['taxNumber', ' GB123 ', 'GB123'],
  ['currencySymbol', 'Rs ', 'Rs '],
] as const)('saves %s typed as "%s" as %j', (key, typed, saved) => {
  expect(toStorePatch({ ...toStoreForm(null), [key]: typed })[key]).toEqual(saved);
});
