/*
 * Clears the mark of the last build, runs the Vite and Rolldown bundles side by side, and writes a
 * new mark only when all of them have succeeded.
 */
import { rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import * as rolldown from 'rolldown';
import { build } from 'vite';
import { buildMark, buildSources, removeOldBuilds } from './lib/builds.ts';
import { handlerBundles, sandboxBundle, shellBundles } from './lib/bundles.ts';
import { root } from './lib/project.ts';

/** Builds into `build/` what a browser runs, and the process in which scripts of the user run. */
const sources = buildSources();
// Removed before any bundle starts, so a build that fails halfway leaves no mark behind.
rmSync(buildMark, { force: true });
const interfaceBundle = { configFile: join(root, 'vite.config.ts'), logLevel: 'warn' as const };
try {
  await Promise.all([
    ...[interfaceBundle, ...shellBundles()].map((bundle) => build(bundle)),
    ...[sandboxBundle, ...handlerBundles].map((bundle) => rolldown.build(bundle)),
  ]);
  removeOldBuilds();
  writeFileSync(buildMark, sources);
} catch (error) {
  console.error((error as Error).message);
  process.exit(1);
}
