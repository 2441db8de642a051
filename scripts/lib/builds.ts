import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, readdirSync, readFileSync, rmSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { root } from './project.ts';

/** Holds the state of the sources that `build/` was made from; absent while it is being made. */
export const buildMark = join(root, 'build', '.made-from');

const sources = [
  'package-lock.json',
  'vite.config.ts',
  'scripts/build.ts',
  'scripts/lib/bundles.ts',
  'packages/bridge',
  'packages/main/code-runner/review/page',
  'packages/main/code-runner/sandbox/inside',
  'packages/main/delivery/drop-zones',
  'packages/main/lambda/simulation/inside',
  'packages/renderer',
  'packages/shell',
];

/** The state of everything that the build reads: a file's path, size and time stand for its content. */
export function buildSources(): string {
  const hash = createHash('sha256');
  for (const source of sources) {
    for (const path of filesOf(join(root, source))) {
      const { size, mtimeMs } = statSync(path);
      hash.update(`${path} ${size} ${mtimeMs}\n`);
    }
  }
  return hash.digest('hex');
}

/** Removes what builds have left over. A program that was started from one loads some files only when it needs them. */
export function removeOldBuilds(): void {
  const yesterday = Date.now() - 24 * 60 * 60_000;
  for (const file of filesOf(join(root, 'build')))
    if (statSync(file).mtimeMs < yesterday) rmSync(file, { force: true });
}

/** Builds unless the last build was made from the sources as they are. */
export function buildIfNeeded(): void {
  if (existsSync(buildMark) && readFileSync(buildMark, 'utf8') === buildSources()) return;
  console.error('Building the interface…');
  const { status } = spawnSync(process.execPath, [join(root, 'scripts', 'build.ts')], { stdio: 'inherit' });
  if (status !== 0) throw new Error('The interface could not be built.');
}

function filesOf(path: string): string[] {
  if (!statSync(path).isDirectory()) return [path];
  return readdirSync(path, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile() && !entry.name.includes('.test.'))
    .map((entry) => join(entry.parentPath, entry.name));
}
