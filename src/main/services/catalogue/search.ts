// Turns user-typed search text into a LIKE pattern.

// Much longer than any name. SQLite rejects patterns of more than 50,000 bytes.
const MAX_TERM_LENGTH = 10_000;

/** A substring pattern for `LIKE … ESCAPE '\'`, with % and _ in the term escaped. */
export const containing = (term: string): string =>
  `%${term.slice(0, MAX_TERM_LENGTH).replace(/[\\%_]/g, '\\$&')}%`;
