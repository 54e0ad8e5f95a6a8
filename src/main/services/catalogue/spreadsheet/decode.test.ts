import { expect, it } from 'vitest';
import { decodeText } from './decode';

// The lists are written as a Western computer would misread them.
it.each([
  ['ru', 'Ìîëîêî;Õëåá', 'Молоко;Хлеб'],
  ['uk-UA', 'Ìîëîêî;Õë³á', 'Молоко;Хліб'],
  ['en', 'Ìîëîêî', 'Молоко'],
  ['en', 'ÃÜëá;Øùìß;ÊáöÝò', 'Γάλα;Ψωμί;Καφές'],
  ['ja', '\x8b\x8d\x93û;\x83`\x81[\x83Y', '牛乳;チーズ'],
  ['de', 'Süt;Tereyaðý', 'Süt;Tereyağı'],
  ['en', 'Mas³o;Ser ¿ó³ty', 'Masło;Ser żółty'],
  ['en', 'Crème;Jalapeño;Smørrebrød;5 m²;£3', 'Crème;Jalapeño;Smørrebrød;5 m²;£3'],
  ['is', 'Brauð;Ýsa', 'Brauð;Ýsa'],
  ['he', 'çìá;ìçí', 'חלב;לחם'],
  ['ko', '¿ìÀ¯;Ä¡Áî', '우유;치즈'],
  // On a Western computer, these could be Chinese words as well.
  ['en', '¿ìÀ¯;Ä¡Áî', null],
  ['ru', '<meta charset="windows-1252">Crème', '<meta charset="windows-1252">Crème'],
])('reads a list on a computer set to %s: %s', (locale, misread, text) => {
  const bytes = Buffer.from(misread, 'latin1');
  if (text) expect(decodeText(bytes, locale)).toBe(text);
  else expect(() => decodeText(bytes, locale)).toThrow('Save it as a workbook or as "CSV UTF-8"');
});
