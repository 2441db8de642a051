import type { Dirent } from 'node:fs';
import { lstat, readdir } from 'node:fs/promises';
import { join } from 'node:path';
import { visibleName } from '@corvane/bridge/visibleText.ts';

/** Lies in the folder of each run from the start, so that code which uploads a file finds one. */
export const SAMPLE_FILE = 'file-to-upload';

/** Lists the files that a run has left in its folder, for the end of its output. Undefined when there are none. */
export async function summarizeScratchDir(scratchDir: string): Promise<string | undefined> {
  const entries = await readdir(scratchDir, { withFileTypes: true }).catch((): Dirent[] => []);
  const files = entries.filter((entry) => entry.isFile());
  if (files.length === 0) return undefined;
  const lines = files.map(async ({ name }) => {
    const size = await lstat(join(scratchDir, name)).then(
      (stats) => stats.size,
      () => 0,
    );
    return `  - ${visibleName(name)} (${size} bytes)${name === SAMPLE_FILE ? ' (pre-seeded sample)' : ''}`;
  });
  return ['[sandbox] Files in scratch directory at execution end:', ...(await Promise.all(lines))].join('\n');
}
