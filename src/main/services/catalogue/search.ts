// Words typed into a search field, made ready for SQL.

// Far beyond any name; SQLite refuses patterns of more than 50,000 bytes.
const LONGEST = 10_000;

/** The pattern for `LIKE … ESCAPE '\'` that finds the term anywhere; a typed % or _ stands for itself. */
export const containing = (term: string): string =>
  `%${term.slice(0, LONGEST).replace(/[\\%_]/g, '\\$&')}%`;
