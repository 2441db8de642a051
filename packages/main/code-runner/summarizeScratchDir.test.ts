import { mkdirSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { summarizeScratchDir } from './summarizeScratchDir.ts';

test('names the files that lie directly in the folder, each on one line', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'scratch-'));
  try {
    expect(await summarizeScratchDir(folder)).toBeUndefined();
    mkdirSync(join(folder, 'below'));
    writeFileSync(join(folder, 'below', 'hidden'), 'no');
    symlinkSync(join(folder, 'below'), join(folder, 'link'), 'junction');
    expect(await summarizeScratchDir(folder)).toBeUndefined();

    writeFileSync(join(folder, 'file-to-upload'), 'Sample upload content from Corvane sandbox.\n');
    const heading = '[sandbox] Files in scratch directory at execution end:';
    const sample = '  - file-to-upload (44 bytes) (pre-seeded sample)';
    expect(await summarizeScratchDir(folder)).toBe(`${heading}\n${sample}`);

    if (process.platform === 'win32') return;
    writeFileSync(join(folder, 'a\n  - b'), '');
    const lines = (await summarizeScratchDir(folder))?.split('\n');
    expect(lines?.sort()).toEqual(['  - a␊  - b (0 bytes)', sample, heading]);
  } finally {
    rmSync(folder, { recursive: true });
  }
  expect(await summarizeScratchDir(folder)).toBeUndefined();
});
