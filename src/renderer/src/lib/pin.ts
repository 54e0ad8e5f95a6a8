// What a PIN may look like.

export const SHORTEST_PIN = 4;
export const LONGEST_PIN = 8;

/** What a PIN field keeps of what was typed or pasted. */
export const digitsOf = (text: string): string => text.replace(/\D/g, '').slice(0, LONGEST_PIN);

export const isPin = (text: string): boolean => /^\d{4,8}$/.test(text);
