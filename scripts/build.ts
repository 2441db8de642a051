import { rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { build } from 'vite';
import { buildMark, buildSources, removeOldBuilds } from './lib/builds.ts';
import { shellBundles } from './lib/bundles.ts';
import { root } from './lib/project.ts';

/** Builds everything that a browser runs into `build/`. */
const sources = buildSources();
rmSync(buildMark, { force: true });
const interfaceBundle = { configFile: join(root, 'vite.config.ts'), logLevel: 'warn' as const };
try {
  await Promise.all([interfaceBundle, ...shellBundles()].map((bundle) => build(bundle)));
  removeOldBuilds();
  writeFileSync(buildMark, sources);
} catch (error) {
  console.error((error as Error).message);
  process.exit(1);
}
