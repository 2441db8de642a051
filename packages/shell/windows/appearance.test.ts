import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, onTestFinished } from 'vitest';
import { Appearance } from './appearance.ts';

it('is what the main window shows, and at the next start what the user chose', () => {
  const folder = mkdtempSync(join(tmpdir(), 'corvane-appearance-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const first = new Appearance(folder);
  expect(first.colorScheme).toBe('light');
  first.take({ theme: 'system', scheme: 'dark' });
  expect(first.colorScheme).toBe('dark');

  const second = new Appearance(folder);
  expect(second.colorScheme).toBe('light dark');
  second.take({ theme: 'dark', scheme: 'dark' });
  expect(() => second.take({ theme: 'dark', scheme: '"><script>' as 'dark' })).toThrow('appearance');
  expect(new Appearance(folder).colorScheme).toBe('dark');

  writeFileSync(join(folder, 'theme'), 'sepia');
  expect(new Appearance(folder).colorScheme).toBe('light');
});
