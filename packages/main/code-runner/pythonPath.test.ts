import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { getPythonPath } from './pythonPath.ts';

test.each([
  ['win32', ['python'], 'python.exe'],
  ['linux', ['python', 'bin'], 'python3'],
] as const)('on %s an installed program runs its own Python if it has one', (platform, folders, name) => {
  const resourcesFolder = mkdtempSync(join(tmpdir(), 'python-'));
  try {
    expect(getPythonPath({ packaged: true, resourcesFolder, platform })).toBe('python3');
    const own = join(resourcesFolder, ...folders, name);
    mkdirSync(join(resourcesFolder, ...folders), { recursive: true });
    writeFileSync(own, '');
    expect(getPythonPath({ packaged: true, resourcesFolder, platform })).toBe(own);
    expect(getPythonPath({ packaged: false, resourcesFolder, platform })).toBe('python3');
  } finally {
    rmSync(resourcesFolder, { recursive: true });
  }
});
