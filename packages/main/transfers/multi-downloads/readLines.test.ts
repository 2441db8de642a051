import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { readLines } from './readLines.ts';

test('reads lines of any length quickly, also one without an end', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'corvane-lines-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const path = join(folder, 'lines');
  const lines = ['', 'ä'.repeat(70_000), 'long'.repeat(4 * 1024 * 1024), 'b', '', 'last'];
  writeFileSync(path, lines.join('\n'));
  // To search the long line again with each of its chunks would take longer than a test may.
  const read = await Array.fromAsync(readLines(path));
  expect(read.length === lines.length && read.every((line, i) => line === lines[i])).toBe(true);
});
