/*
 * Runs `provide` against a fake `apt-get` that reports a held lock on the first `update` and the
 * first `install`, and checks that each is tried again.
 */
import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { provide } from './outside.ts';

test.skipIf(process.platform === 'win32')("waits for each lock that the system's own updates hold", () => {
  const folder = mkdtempSync(join(tmpdir(), 'corvane-apt-'));
  const calls = join(folder, 'calls');
  // Each command finds the lock taken at first.
  const apt = `#!/bin/sh
    echo "$*" >> '${calls}'
    [ "$(grep -c "^$1" '${calls}')" -gt 1 ] && exit
    echo 'E: Could not get lock /var/lib/apt/lists/lock. It is held by process 7 (apt-get)' >&2
    exit 100`;
  writeFileSync(join(folder, 'apt-get'), apt, { mode: 0o755 });
  // The folder comes first so that the fake hides a real apt-get; the rest stays because the
  // script calls `grep`.
  vi.stubEnv('PATH', `${folder}:${process.env.PATH}`);
  // `provide` installs only when the user ID is 0.
  const getuid = vi.spyOn(process, 'getuid').mockReturnValue(0);
  onTestFinished(() => {
    vi.unstubAllEnvs();
    getuid.mockRestore();
    rmSync(folder, { recursive: true });
  });

  const isInstalled = () => existsSync(calls) && readFileSync(calls, 'utf8').includes('install');
  const check = () => {
    if (!isInstalled()) throw new Error('It is missing.');
  };
  provide({ check, packages: ['a-package'] });
  const install = 'install --yes a-package';
  // The fake counts calls by subcommand, so `install` fails once too, and the two retries take
  // about two seconds.
  expect(readFileSync(calls, 'utf8').trim().split('\n')).toEqual(['update', 'update', install, install]);
});
