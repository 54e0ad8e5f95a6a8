// Two screens that change one visit.
import { expect, it } from 'vitest';
import { mergeLines, mergeText } from './merge-notes';

const lines = (names: string) => names.split('').map((name) => ({ name }));

it.each([
  ['nothing changed elsewhere', 'AB', 'AB', 'XB', 'XB'],
  ['something was added on both screens', 'ABC', 'AB', 'ABX', 'ABCX'],
  ['something was removed on both screens', 'BC', 'ABC', 'AB', 'B'],
  ['a lost response hid that the item was saved', 'ABX', 'AB', 'ABX', 'ABX'],
  ['one of two equal items was removed here', 'AAC', 'AA', 'A', 'AC'],
])('keeps both screens’ changes when %s', (_, now, before, own, merged) => {
  expect(mergeLines('Meera', lines(now), lines(before), lines(own))).toEqual(lines(merged));
});

it('keeps the item that a nurse and the doctor have both given', () => {
  const saline: { name: string; by?: string } = { name: 'Saline' };
  expect(mergeLines('Meera', [{ ...saline, by: 'Nina' }], [], [saline])).toHaveLength(2);
});

it('keeps the notes of both screens', () => {
  expect(mergeText('Stop warfarin', '', 'Observe')).toBe('Stop warfarin; Observe');
  expect(mergeText('Observe', '', 'Observe overnight'), 'a lost response').toBe(
    'Observe overnight',
  );
  expect(mergeText('Observe', 'Observe', '')).toBe('');
  expect(mergeText('Stop warfarin', 'Observe', '')).toBe('Stop warfarin');
});
