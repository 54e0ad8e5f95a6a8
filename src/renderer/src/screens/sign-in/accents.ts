// An accent colour per business type, to tell an owner's business cards apart.

const RETAIL = '#008eff';

const accents: Readonly<Record<string, string>> = {
  retail: RETAIL,
  restaurant: '#ff870c',
  hotel: '#a779ff',
  pharmacy: '#22c79a',
  hardware: '#e7a622',
  studio: '#ed68b5',
  carwash: '#22bade',
};

export const accentOf = (businessType: string | undefined): string =>
  accents[businessType ?? ''] ?? RETAIL;
