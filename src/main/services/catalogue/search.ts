// Turns user-typed search text into an SQL condition that ignores case.

// Much longer than any name. SQLite rejects patterns of more than 50,000 bytes.
const MAX_TERM_LENGTH = 3000;

/** LIKE ignores the case of A to Z only. */
const OTHER_CASED_LETTER = /(?![a-z])[\p{Lu}\p{Ll}]/iu;

export interface TextCondition {
  /** Follows a column's name in the SQL. */
  test: string;
  /** The value of the parameter in `test`. */
  pattern: string;
}

/** A GLOB pattern for the character in either case. In brackets, wildcards stand for themselves. */
function eitherCase(character: string): string {
  const cases = new Set([character, character.toLowerCase(), character.toUpperCase()]);
  const single = [...cases].filter((variant) => [...variant].length === 1).join('');
  return single === character && !/[*?[]/.test(character) ? character : `[${single}]`;
}

/** Tests whether a column contains the term. GLOB is slower, so it serves only where LIKE can't. */
export function containing(term: string, parameter = '?'): TextCondition {
  const text = term.slice(0, MAX_TERM_LENGTH);
  if (OTHER_CASED_LETTER.test(text)) {
    return { test: `GLOB ${parameter}`, pattern: `*${[...text].map(eitherCase).join('')}*` };
  }
  return {
    test: `LIKE ${parameter} ESCAPE '\\'`,
    pattern: `%${text.replace(/[\\%_]/g, '\\$&')}%`,
  };
}
