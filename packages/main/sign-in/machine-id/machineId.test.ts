/*
 * Checks that a computer's id stays the same from start to start, changes with the computer, and
 * is read correctly from what each system answers. Each start builds a new `MachineId` over one
 * temporary folder, so what a later start still knows has come from the file there, not from the
 * promise that an instance keeps.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { storesIn } from '../../testing/testStores.ts';
import { MachineId } from './machineId.ts';
import { type HardwareIdOptions, readHardwareId } from './readHardwareId.ts';

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'machine-'));
});
afterEach(() => rmSync(folder, { recursive: true, force: true }));

/** Starts the program on a computer that has this id, or none. */
const startOn = (hardwareId: string | undefined) =>
  new MachineId(storesIn(folder), async () => hardwareId).getMachineId();

test('a computer keeps its id, and a copied data folder gets that of its new computer', async () => {
  const here = await startOn('here');
  expect(here).toMatch(/^[\da-f]{64}$/);
  expect(await startOn('here')).toBe(here);
  // The file still holds “here”, whose hash does not match, so this start replaces what is stored.
  expect(await startOn('there')).not.toBe(here);
  // The file now holds the id of “there”. The old id returns only because it is the hash of the
  // hardware id and can be worked out again.
  expect(await startOn('here')).toBe(here);
});

test('of two computers without an id of their own, each gets another one and keeps it', async () => {
  const first = await startOn(undefined);
  expect(await startOn(undefined)).toBe(first);
  // Without a hardware id the id is random and lives only in this file. Deleting it stands for a
  // second computer with the same model and host name.
  rmSync(join(folder, 'machine-id.json'));
  expect(await startOn(undefined)).not.toBe(first);
});

test.for<[string, HardwareIdOptions, string | undefined]>([
  [
    'macOS',
    {
      platform: 'darwin',
      ask: async () => '+-o J314s\n  "IOPlatformUUID" = "4B2C-9"\n  "model" = <"Mac">\n',
    },
    '4B2C-9',
  ],
  [
    'Windows',
    {
      platform: 'win32',
      ask: async () =>
        '\r\nHKEY_LOCAL_MACHINE\\SOFTWARE\\Microsoft\\Cryptography\r\n    MachineGuid    REG_SZ    1f-e2\r\n\r\n',
    },
    '1f-e2',
  ],
  ['Linux', { platform: 'linux', read: async () => `${'0a'.repeat(16)}\n` }, '0a'.repeat(16)],
  [
    'Linux without systemd',
    {
      platform: 'linux',
      // The first path, in `/etc`, is refused, so the id has to come from the second.
      read: async (path) => (path.startsWith('/var') ? '1b'.repeat(16) : Promise.reject(new Error('ENOENT'))),
    },
    '1b'.repeat(16),
  ],
  ['Linux that is being set up', { platform: 'linux', read: async () => 'uninitialized\n' }, undefined],
  [
    'Windows that forbids to ask',
    { platform: 'win32', ask: () => Promise.reject(new Error('Blocked.')) },
    undefined,
  ],
])('reads the id of %s', async ([, options, id]) => {
  expect(await readHardwareId(options)).toBe(id);
});
