import { expect, it } from 'vitest';
import { hashSecret, verifySecret } from './credentials';

// Generated independently of this code, to pin the format that tills exchange.
const salt = '00112233445566778899aabbccddeeff';
const hash =
  '319bdae0e7fb97aab9f95a31aeca4f70c1526dc94a6ebd64b0086863536f4309' +
  '0f51f3ef2552e7fad13060086048c34ea7929b0ae00930b16546716adbc1d924';

it('produces the hash format that other tills share, with a fresh salt by default', () => {
  expect(hashSecret('2468', salt)).toEqual({ hash, salt });
  expect(hashSecret('2468').hash).not.toBe(hashSecret('2468').hash);
});

it.each([
  ['the PIN', '2468', hash, salt, true],
  ['the PIN in full-width digits', '２４６８', hash, salt, true],
  ['another PIN', '2469', hash, salt, false],
  ['a number', 2468, hash, salt, false],
  ['a truncated hash', '2468', hash.slice(0, 64), salt, false],
  ['a malformed hash', '2468', 'zz', salt, false],
  ['no hash', '2468', null, salt, false],
  ['no salt', '2468', hash, '', false],
])('verifies %s', (_name, secret, storedHash, storedSalt, matches) => {
  expect(verifySecret(secret, storedHash, storedSalt)).toBe(matches);
});
