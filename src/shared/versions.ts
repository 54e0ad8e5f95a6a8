// Compares application versions.

const numbersOf = (version: string): number[] => {
  const pieces = version.split(/[.-]/);
  return [0, 1, 2].map((index) => Number(/^\d+/.exec(pieces[index] ?? '')?.[0] ?? 0));
};

/** Only the first three numbers count, so "1.2.0-beta" is the same version as "1.2". */
export function isNewer(candidate: string, current: string): boolean {
  const installed = numbersOf(current);
  const differences = numbersOf(candidate).map((number, index) => number - (installed[index] ?? 0));
  return (differences.find((difference) => difference !== 0) ?? 0) > 0;
}
