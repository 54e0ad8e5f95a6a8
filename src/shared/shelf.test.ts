import { expect, it } from 'vitest';
import { shelfCode, shelfLabel } from './shelf';

it('formats a shelf location, skipping its empty parts', () => {
  const place = { shelfRack: 'A', shelfRow: '2', shelfCol: '5' };
  expect(shelfCode(place)).toBe('A · R2 · C5');
  expect(shelfLabel(place)).toBe('Rack A · Row 2 · Column 5');
  expect(shelfCode({ shelfRack: null, shelfRow: '', shelfCol: '5' })).toBe('C5');
  expect(shelfLabel({})).toBe('');
});
