import { expect, it } from 'vitest';
import { whatsappNumber, whatsappText } from './whatsapp';

it.each([
  ['(04) 1234 5678', '+61', '61412345678'],
  ['412 345 678', '61', '61412345678'],
  ['6141234567', '61', '6141234567'],
  ['91234 56789', '91', '919123456789'],
  ['91 91234 56789', '91', '919123456789'],
  ['(44) 99876-5432', '55', '5544998765432'],
  ['(55) 99876-5432', '55', '5555998765432'],
  ['55 44 99876-5432', '55', '5544998765432'],
  ['138 1234 5678', '86', '8613812345678'],
  ['44 7700 900123', '61', '447700900123'],
  ['0044 7700 900123', '61', '447700900123'],
  [' +12', '61', '12'],
  ['0412 345 678', '', ''],
  ['12345', '61', ''],
  ['1234567890123456', '', ''],
])('dials "%s" with the country code "%s" as "%s"', (phone, code, digits) => {
  expect(whatsappNumber(phone, code)).toBe(digits);
});

it('inserts values literally, and leaves unknown placeholders', () => {
  const values = { customer: '$& {total}', total: '$12.00' };
  expect(whatsappText('Hi {customer} {shop}, {total} {tip} {link}', values)).toBe(
    'Hi $& {total}, $12.00 {tip}',
  );
});
