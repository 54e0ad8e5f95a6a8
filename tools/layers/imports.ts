// Finds a module's imports and resolves them to project files.
import { posix } from 'node:path';

/** File contents by path, relative to the project and with forward slashes. */
export type Sources = ReadonlyMap<string, string>;

export interface Import {
  specifier: string;
  /** The imported project file; undefined for a package. */
  target: string | undefined;
  /** False for type-only and dynamic imports, which don't affect the order modules load in. */
  isEager: boolean;
}

// Patterns are enough because the formatter fixes the quotes and starts each statement on a new line.
const STATIC_IMPORT = /^(?:import|export) (type )?(?:[^;'=(]*? from )?'([^']+)';/gm;
const DYNAMIC_IMPORT = /\bimport\(\s*'([^']+)'/g;
const SUFFIXES = ['', '.ts', '.tsx', '/index.ts', '/index.tsx'];

function resolveTarget(file: string, specifier: string, sources: Sources): string | undefined {
  const isRelative = specifier.startsWith('.');
  if (!isRelative && !specifier.startsWith('@shared/')) return undefined;
  const path = isRelative
    ? posix.join(posix.dirname(file), specifier)
    : specifier.replace('@', 'src/');
  return SUFFIXES.map((suffix) => path + suffix).find((name) => sources.has(name)) ?? path;
}

export function importsOf(file: string, sources: Sources): Import[] {
  const text = sources.get(file) ?? '';
  const toImport = (specifier: string, isEager: boolean): Import => ({
    specifier,
    target: resolveTarget(file, specifier, sources),
    isEager,
  });
  return [
    ...[...text.matchAll(STATIC_IMPORT)].map(([, type, name = '']) => toImport(name, !type)),
    ...[...text.matchAll(DYNAMIC_IMPORT)].map(([, name = '']) => toImport(name, false)),
  ];
}
