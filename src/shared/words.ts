// Wording that both processes use.

/** "1 night", "3 nights". */
export const countOf = (count: number, noun: string) =>
  `${count.toLocaleString()} ${noun}${count === 1 ? '' : 's'}`;
