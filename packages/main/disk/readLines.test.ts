import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '../../../test/support/temporaryFolder.ts';
import { readLines } from './readLines.ts';

test('reads lines of any length quickly, also one without an end', async () => {
  const path = join(temporaryFolder(), 'lines');
  const lines = ['', 'ä'.repeat(70_000), 'long'.repeat(4 * 1024 * 1024), 'b', '', 'last'];
  writeFileSync(path, lines.join('\n'));
  const read: string[] = [];
  const start = process.cpuUsage();
  for await (const line of readLines(path)) read.push(line);
  // In microseconds of work: to search the long line again with each of its chunks would take 11 seconds.
  expect(process.cpuUsage(start).user).toBeLessThan(3_000_000);
  expect(read.length === lines.length && read.every((line, i) => line === lines[i])).toBe(true);
});
