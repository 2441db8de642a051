import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { allRequests } from '@corvane/bridge/api.ts';
import { createShell } from '@corvane/shell';
import { RequestRegistry } from '@corvane/shell/requests/registry.ts';
import { expect, it, onTestFinished } from 'vitest';
import type { CrashGuard } from './diagnostics/crashGuard.ts';
import { makeReady, registerFeatures } from './features.ts';
import { MainWindow } from './mainWindow.ts';
import type { Program } from './program.ts';

it('answers every request of the window', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'features-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  writeFileSync(join(folder, 'door.js'), '');
  const shell = createShell({
    name: 'Corvane',
    version: '1.0.0',
    packaged: false,
    args: [],
    userDataFolder: folder,
    buildFolder: folder,
    icon: join(folder, 'icon'),
    browser: {
      program: () => {
        throw new Error('No window is opened here.');
      },
      flags: [],
      hasDeveloperTools: false,
    },
  });
  const logged: unknown[][] = [];
  shell.log.error = (...values) => void logged.push(values);
  const mainWindow = new MainWindow(shell, { buildFolder: folder }, Promise.resolve());
  await makeReady(shell, mainWindow, { setDiagnosticsProvider() {} } as unknown as CrashGuard);

  expect(logged).toEqual([]);
  expect(allRequests.filter(({ channel }) => !shell.requests.has(channel))).toEqual([]);
});

it('goes on after a feature that fails, whose requests then say so', async () => {
  const requests = new RequestRegistry();
  const logged: unknown[][] = [];
  const log = { error: (...values: unknown[]) => logged.push(values) };
  const fault = new Error('no disk');
  const features = [
    {
      name: 'Drives',
      register() {
        throw fault;
      },
    },
    { name: 'Buckets', register: () => requests.handle('refreshBuckets', () => 'buckets') },
  ];
  registerFeatures(features, { shell: { log, requests } } as unknown as Program);

  expect(logged).toEqual([['[App] Drives could not be started:', fault]]);
  const ask = (channel: string) => requests.answer({ channel, page: {} as never, frame: null }, undefined);
  expect(await ask('refreshBuckets')).toBe('buckets');
  await expect(ask('nativeDrive:status')).rejects.toThrow(/^Drives could not be started\. /);
});
