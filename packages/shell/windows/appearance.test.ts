/*
 * Checks that a chosen scheme reaches a second `Appearance` on the same folder, and that other
 * values are refused from page and file alike.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, onTestFinished } from 'vitest';
import { Appearance, type Scheme } from './appearance.ts';

it('is that of the last page that chose one, also at the next start', () => {
  const folder = mkdtempSync(join(tmpdir(), 'corvane-appearance-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const first = new Appearance(folder);
  expect(first.colorScheme).toBe('light dark');
  first.take('dark');
  first.take('"><script>' as Scheme);
  expect([first, new Appearance(folder)].map(({ colorScheme }) => colorScheme)).toEqual(['dark', 'dark']);

  // An unknown word in the file counts as no choice, hence `light dark`.
  writeFileSync(join(folder, 'color-scheme'), 'sepia');
  expect(new Appearance(folder).colorScheme).toBe('light dark');
});
