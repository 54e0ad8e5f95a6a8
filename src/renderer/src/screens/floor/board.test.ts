import { DAY_MS, guestTime } from '@shared/days';
import type { Table } from '@shared/routes/tables';
import { expect, it } from 'vitest';
import { findFree } from './board';

it('seats walk-ins where nobody is expected today, and in a space without any booking first', () => {
  const today = guestTime();
  const tomorrow = today + DAY_MS;
  const space = (id: string, status: string, from?: number) =>
    ({ id, status, booking: from ? { name: 'Lena', from } : null }) as Table;
  const tables = [
    space('seated', 'occupied', tomorrow),
    space('dirty', 'needs_bussing', tomorrow),
    space('today', 'reserved', today),
    space('held', 'reserved'),
  ];
  expect(findFree(tables)).toBeUndefined();
  const later = space('later', 'reserved', tomorrow);
  expect(findFree([...tables, later])).toBe(later);
  const free = space('free', 'available');
  expect(findFree([...tables, later, free])).toBe(free);
});
