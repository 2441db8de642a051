import { globSync, readFileSync } from 'node:fs';

const imports = /(?:^(?:import|export) (?!type )[^';]* from |import\()'(?<name>[^']+)'/gm;

/** Files of the project, and what only Node.js or the test runner has. */
const isElsewhere = /^(\.|node:|@corvane\/|@?vitest(\/|$))/;

/**
 * The packages that the interface and its tests import. Vite makes them ready before the first test. One that it had to
 * find by itself, as the sources use it only since the last run, would reload the page under a test.
 */
export function importedPackages(): string[] {
  const files = globSync('packages/renderer/**/*.{ts,tsx}', { exclude: ['**/node_modules'] });
  const names = files.flatMap((file) =>
    [...readFileSync(file, 'utf8').matchAll(imports)].map(({ groups }) => groups?.name ?? ''),
  );
  return [...new Set(names)].filter((name) => !isElsewhere.test(name));
}
