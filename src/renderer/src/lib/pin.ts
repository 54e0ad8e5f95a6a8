// The format of a staff PIN.

export const MIN_PIN_LENGTH = 4;
export const MAX_PIN_LENGTH = 8;

/** Reduces typed or pasted text to the digits that fit in a PIN. */
export const digitsOf = (text: string): string => text.replace(/\D/g, '').slice(0, MAX_PIN_LENGTH);

export const isPin = (text: string): boolean => /^\d{4,8}$/.test(text);
