import { describe, expect, it } from 'vitest';
import { BUSINESS_LIST, isBusinessType, profileFor } from './business';

describe('business profiles', () => {
  it('falls back to the retail profile for an unknown business type', () => {
    for (const type of [null, undefined, '', 'Hotel', 'constructor', '__proto__', 4]) {
      expect(isBusinessType(type)).toBe(false);
      expect(profileFor(type).id).toBe('retail');
    }
    expect(profileFor('hotel').space.reset).toBe('Needs housekeeping');
  });

  it('lists every type once, each under its own id', () => {
    expect(new Set(BUSINESS_LIST.map(({ id }) => id)).size).toBe(10);
    for (const profile of BUSINESS_LIST) expect(profileFor(profile.id)).toBe(profile);
  });
});
