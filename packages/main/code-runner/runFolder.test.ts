import { execFileSync } from 'node:child_process';
import { chmodSync, existsSync, lstatSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { RunFolder } from './runFolder.ts';

test('is private, and goes with all that was protected in it', async () => {
  // The system's administrator is refused nothing.
  const isRoot = process.getuid?.() === 0;
  if (isRoot) process.seteuid?.(65_534);
  try {
    const folder = await RunFolder.create('mirelo-go-');
    await folder.addSample();
    expect(readFileSync(join(folder.path, 'file-to-upload'), 'utf8')).toHaveLength(44);
    if (process.platform !== 'win32') expect(lstatSync(folder.path).mode & 0o777).toBe(0o700);
    const cache = join(folder.path, 'go', 'pkg');
    mkdirSync(cache, { recursive: true });
    writeFileSync(join(cache, 'module'), '');
    for (const path of [cache, join(folder.path, 'go')]) chmodSync(path, 0o500);

    await folder[Symbol.asyncDispose]();
    expect(existsSync(folder.path)).toBe(false);
  } finally {
    if (isRoot) process.seteuid?.(0);
  }
});

test('goes with the process', () => {
  const script = `
    import { RunFolder } from ${JSON.stringify(import.meta.resolve('./runFolder.ts'))};
    const { path } = await RunFolder.create('mirelo-');
    console.log(path);
    process.exit();`;
  const args = ['--input-type=module', '--eval', script];
  const path = execFileSync(process.execPath, args, { encoding: 'utf8' }).trim();
  expect([path.includes('mirelo-'), existsSync(path)]).toEqual([true, false]);
});
