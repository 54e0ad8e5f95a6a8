// The rules for the project's structure. Each violation is a sentence that says how to fix it.
import { isBuiltin } from 'node:module';
import { posix } from 'node:path';
import { type Import, importsOf, type Sources } from './imports';
import { COMMON_ROOTS, PLATFORM_PACKAGES, STACKS } from './table';

/**
 * The added slash keeps `services/sales` from matching a folder whose name merely starts the same
 * way.
 */
const isInside = (file: string, folder: string) => file.startsWith(`${folder}/`);
const isProductionCode = (file: string) =>
  isInside(file, 'src') && /\.tsx?$/.test(file) && !/\.(test|fixture)\.tsx?$/.test(file);
/**
 * The lookahead needs a slash after the name, so a file directly in `screens` belongs to no
 * screen. `src/renderer/src/screens/stock/A.tsx` gives `src/renderer/src/screens/stock`.
 */
const screenOf = (file: string) => /^src\/renderer\/src\/screens\/[^/]+(?=\/)/.exec(file)?.[0];
const isRouteFile = (file: string) => /^src\/main\/services\/.*[/-]routes\.ts$/.test(file);

/** `layer` is -1 for a folder that the table doesn't list. */
function locate(file: string): { root: string; layer: number } | undefined {
  const stack = STACKS.find(({ root }) => isInside(file, root));
  if (!stack) return undefined;
  const { root, layers } = stack;
  // One past the last row, so these files rank above every listed layer: the renderer's rows are 0
  // to 5 and its root files get 6. In a root without rows each file gets 0, so they may import one
  // another.
  if (layers.length === 0 || posix.dirname(file) === root) return { root, layer: layers.length };
  const layer = layers.findIndex((row) => row.some((name) => isInside(file, `${root}/${name}`)));
  return { root, layer };
}

function checkPackage(file: string, name: string): string | undefined {
  // Tested before the built-ins, because `node:child_process` is both and is refused even
  // elsewhere in src/main.
  if (PLATFORM_PACKAGES.includes(name) && !isInside(file, 'src/main/platform')) {
    return 'only src/main/platform may use it. Add a function there and call that.';
  }
  if (isBuiltin(name) && !isInside(file, 'src/main')) {
    return 'the window has no Node. Do this in the main process, behind a route.';
  }
  return undefined;
}

/**
 * Returns only the first problem, so the order of the tests decides which advice is shown.
 */
function checkModule(file: string, target: string): string | undefined {
  const from = locate(file);
  const to = locate(target);
  if (!from || !to) return 'that is not part of the product. Move what you need into src.';
  if (from.root !== to.root) {
    if (COMMON_ROOTS.includes(to.root)) return undefined;
    return `${from.root} must not depend on ${to.root}. Use a route, or move the code to src/shared.`;
  }
  // A route file is where a request joins several areas.
  if (isRouteFile(file)) return undefined;
  // Needs its own test because the layers alone would allow it: `services/hotel` is row 7 and may
  // otherwise import from `services/sales`, row 5. Start-up files are those directly in the root.
  if (isRouteFile(target) && posix.dirname(file) !== from.root) {
    return 'only start-up loads route files. Move what you need into a module of its own.';
  }
  // Equal layers pass. An importer in an unlisted folder (-1) is skipped here, as findViolations
  // already reports the file itself.
  if (from.layer >= 0 && to.layer > from.layer) {
    return from.root === 'src/main'
      ? "that is a higher layer. Move the code down, emit a signal, or join the two in the area's routes.ts."
      : 'that is a higher layer. Move the code down, or pass it in as a prop or an argument.';
  }
  const screen = screenOf(target);
  if (screen && screen !== screenOf(file) && !/^\/index\.tsx?$/.test(target.slice(screen.length))) {
    return `screens meet only through their index. Export it from ${screen}/index.ts, or move it to features.`;
  }
  return undefined;
}

function checkImports(file: string, imports: Import[]): string[] {
  return imports.flatMap(({ specifier, target }) => {
    // Type-only and dynamic imports are checked here as well; only findCycles looks at `isEager`.
    const problem = target ? checkModule(file, target) : checkPackage(file, specifier);
    return problem ? `${file} imports '${specifier}': ${problem}` : [];
  });
}

function findCycles(graph: ReadonlyMap<string, Import[]>): string[] {
  const problems: string[] = [];
  const visited = new Set<string>();
  const visit = (file: string, trail: string[]): void => {
    // This must come before the `visited` test: a file on the trail has already been visited, so
    // the other order would never find a cycle. The slice drops the way in, so x → a → b → a is
    // reported as a → b → a.
    if (trail.includes(file)) {
      const cycle = [...trail.slice(trail.indexOf(file)), file].join(' → ');
      problems.push(`Import cycle: ${cycle}. Move what they share into a module of its own.`);
    }
    if (visited.has(file)) return;
    visited.add(file);
    for (const { target, isEager } of graph.get(file) ?? []) {
      if (target && isEager) visit(target, [...trail, file]);
    }
  };
  for (const file of graph.keys()) visit(file, []);
  return problems;
}

/** Ignores script extensions, as imports do: `./toasts` could load `Toasts.tsx`. */
function findCaseClashes(files: Iterable<string>): string[] {
  // A set, because a folder's clash is met again for each file below it.
  const problems = new Set<string>();
  const spellings = new Map<string, string>();
  for (const file of files) {
    // Walks from the file up through its folders. Paths must be relative, since the parents of an
    // absolute one end at `/` and never reach `.`.
    for (let path = file.replace(/\.tsx?$/, ''); path !== '.'; path = posix.dirname(path)) {
      // Only the last part is lowercased. `screens/Register/a` therefore clashes at the folder
      // `screens/register`, and not once more for each file in it.
      const key = posix.join(posix.dirname(path), posix.basename(path).toLowerCase());
      const first = spellings.get(key) ?? path;
      spellings.set(key, first);
      if (first === path) continue;
      problems.add(
        `${first} and ${path} differ only by case, which Windows and macOS ignore. Rename one.`,
      );
    }
  }
  return [...problems];
}

/** Tests and their `*.fixture.ts` helpers may import anything. */
export function findViolations(sources: Sources): string[] {
  const files = [...sources.keys()].filter(isProductionCode);
  // Imports are resolved against all the sources, but only production files become nodes of the
  // graph.
  const graph = new Map(files.map((file) => [file, importsOf(file, sources)]));
  return [
    ...files
      .filter((file) => (locate(file)?.layer ?? -1) < 0)
      .map((file) => `${file} is in no layer. Move it, or add its area to tools/layers/table.ts.`),
    ...[...graph].flatMap(([file, imports]) => checkImports(file, imports)),
    ...findCycles(graph),
    ...findCaseClashes(sources.keys()),
  ];
}
