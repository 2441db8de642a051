/*
 * Drives the manager against a fake operating system and a fake engine, while the list of drives
 * goes through stores in a temporary folder. `start` builds both fakes and a manager over them. A
 * second `start` in the same test uses the same folder, so it finds what the first manager saved.
 * The sign-in is the variable `owner`, read at each call, so a test changes users by assigning it.
 * The last two tests go past the manager and call `SavedDrives` and `driveDisplayName` directly.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Owner } from '@corvane/bridge/connections/owner.ts';
import type { DriveConfig } from '@corvane/bridge/native-drive/drive.ts';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { storesIn } from '../../testing/testStores.ts';
import type { DriveBridge, Removal } from '../bridges/driveBridge.ts';
import { driveDisplayName } from './driveDisplayName.ts';
import { type ManagerOptions, NativeDriveManager } from './driveManager.ts';
import { SavedDrives } from './savedDrives.ts';

let home: string;
let owner: Owner | undefined;
beforeEach(() => {
  home = mkdtempSync(join(tmpdir(), 'corvane-manager-'));
  owner = { identity: 'me', endpoint: 'aws', profileName: 'work' };
});
afterEach(() => rmSync(home, { recursive: true }));

/** A manager over an operating system that does what is asked, and notes it. */
function start(more: Partial<DriveBridge> = {}, options: Partial<ManagerOptions> = {}) {
  const calls: string[] = [];
  const open = new Set<string>();
  // Answers nothing, so a resumed drive reports no location and keeps its saved one. The trim
  // leaves plain `start` and `stop` where no drive is given.
  const note = (name: string) => async (config?: DriveConfig) =>
    void calls.push(`${name} ${config?.displayName ?? ''}`.trim());
  const bridge = {
    ...{ label: 'Explorer', findObstacle: () => undefined, start: note('start'), signal() {} },
    addDrive: async (config: DriveConfig) => `/drives/${config.displayName}`,
    ...{
      resumeDrive: note('resume'),
      applyConfig: note('apply'),
      reveal: note('reveal'),
      stop: note('stop'),
    },
    // An empty answer names no unsynced files, so `remove` goes through.
    removeDrive: async (): Promise<Removal> => ({}),
    isConnected: () => true,
    ...more,
  } as unknown as DriveBridge;
  const engine = {
    // A set, because the manager opens the same drive again whenever its config changes:
    // `open.size` still counts drives, not calls.
    openDrive: ({ id }: DriveConfig) => void open.add(id),
    closeDrive: async (id: string) => void open.delete(id),
    closeAll: async () => open.clear(),
    hasDrive: (id: string) => open.has(id),
    // Whatever the drive, only the sign-in `me` makes it active.
    isActive: () => owner?.identity === 'me',
    counters: () => ({}),
    onChange: () => () => {},
    refresh: vi.fn(async () => ({ checked: 1, changed: 2, skippedForBudget: 0 })),
  };
  // `options` is spread last, so a test can take the bridge away with `bridge: undefined`.
  const manager = new NativeDriveManager({
    ...{ engine: engine as never, bridge, platform: 'linux', saved: new SavedDrives(storesIn(home)) },
    identity: { currentOwner: () => owner },
    clients: { findRegionOf: async () => 'us-east-1' },
    workbench: { getProfileName: () => 'work', profiles: { blocks: () => false } } as never,
    ...options,
  });
  return { manager, calls, open };
}

test('a bucket becomes a read-only drive, which comes back at the next start', async () => {
  const { manager } = start();
  const drive = await manager.add({ bucket: 'photos', prefix: 'holidays/2026/' });
  // The slash at the end of the wanted prefix is gone, and the name joins the bucket with the last
  // folder, `2026`. The region wasn't given, so it comes from `findRegionOf`.
  expect(drive).toMatchObject({
    ...{ displayName: 'photos – 2026', prefix: 'holidays/2026', region: 'us-east-1', readOnly: true },
    ...{ location: '/drives/photos – 2026', active: true, connected: true, profile: 'work' },
  });
  expect(drive).not.toHaveProperty('identity');
  // The new manager notes its calls in a list of its own, which therefore holds only what this
  // second start did.
  const next = start();
  await next.manager.start();
  expect(next.calls).toEqual(['start', 'resume photos – 2026']);
  const { counters: _, ...shown } = drive;
  expect((await next.manager.status()).drives).toMatchObject([shown]);
  await next.manager.shutdown();
  expect(next.calls.at(-1)).toBe('stop');
});

// `x` is too short for the pattern, which needs two characters, and `../x` starts with a dot.
// `a//b` has an empty segment, `a/../b/` one that leads upwards.
test.each([
  [{ bucket: 'x' }, 'A valid bucket name is required.'],
  [{ bucket: '../x' }, 'A valid bucket name is required.'],
  [{ bucket: 'photos', prefix: 'a//b' }, "That folder path can't be used for a drive."],
  [{ bucket: 'photos', prefix: 'a/../b/' }, "That folder path can't be used for a drive."],
  // Without the slash it is another folder.
  [{ bucket: 'photos', prefix: '/a/' }, "That folder path can't be used for a drive."],
  [{}, 'A valid bucket name is required.'],
])('%j becomes no drive', async (wanted, message) => {
  await expect(start().manager.add(wanted)).rejects.toThrow(message);
});

test('a folder is shown once for each sign-in, also to who clicks twice, under a name of its own', async () => {
  const { manager } = start();
  const wanted = { bucket: 'photos', displayName: 'Photos' };
  // Both calls are under way before either drive exists. The second waits its turn, then finds the
  // first one's drive.
  const [first, second] = await Promise.allSettled([manager.add(wanted), manager.add(wanted)]);
  expect([first.status, second]).toMatchObject([
    'fulfilled',
    { reason: { code: 'EXISTS', message: '“Photos” already shows this bucket.' } },
  ]);
  // The identity is part of what makes two drives the same, so another user may add the bucket
  // again. Names are compared across all users, hence the `(2)`.
  owner = { ...owner!, identity: 'other' };
  expect((await manager.add(wanted)).displayName).toBe('Photos (2)');
  // Two drives and these 18 make 20. The limit is checked before duplicates, so the next `add`
  // reports the limit although this user already has the drive.
  for (let index = 0; index < 18; index++) await manager.add({ bucket: `b${index}` });
  await expect(manager.add(wanted)).rejects.toThrow('Corvane supports up to 20 drives.');
  owner = undefined;
  await expect(manager.add(wanted)).rejects.toThrow('Sign in first.');
});

test('a drive that cannot be shown leaves nothing behind', async () => {
  // The engine has opened the drive by the time `addDrive` fails, so an empty `open` shows that it
  // was closed again.
  const { manager, open } = start({ addDrive: () => Promise.reject(new Error('No.')) });
  await expect(manager.add({ bucket: 'photos' })).rejects.toThrow("Couldn't add the drive: No.");
  expect([(await manager.status()).drives, open.size]).toEqual([[], 0]);
});

test('a change of the mode that did not reach the operating system is brought there with the next one', async () => {
  const applyConfig = vi.fn(async () => {});
  const { manager } = start({ applyConfig });
  const { id: driveId } = await manager.add({ bucket: 'photos' });
  applyConfig.mockRejectedValueOnce(new Error('No.'));
  // The new mode is answered at once, before the operating system has refused it.
  expect(manager.setReadOnly({ driveId, readOnly: false })).toMatchObject({ readOnly: false });
  await expect.poll(() => applyConfig.mock.calls.length).toBe(1);
  // Asks for the mode that already holds. Only the remembered failure can lead to a second call,
  // and polling gives the manager time to note it.
  const repeat = () => {
    manager.setReadOnly({ driveId, readOnly: false });
    return applyConfig.mock.calls.length;
  };
  await expect.poll(repeat).toBe(2);
  // Without `readOnly` the drive goes back to read-only, as only `false` opens it for writing.
  manager.setReadOnly({ driveId });
  await expect.poll(() => applyConfig.mock.calls.at(-1)).toMatchObject([{ readOnly: true }]);
});

test('a drive with files that are not on S3 stays until the user gives them up', async () => {
  const removeDrive = async (_: DriveConfig, { force }: { force: boolean }): Promise<Removal> =>
    force ? {} : { unsynced: ['a.txt'] };
  const { manager, open } = start({ removeDrive });
  const { id: driveId } = await manager.add({ bucket: 'photos' });
  expect(await manager.remove({ driveId })).toEqual({ removed: false, unsynced: ['a.txt'] });
  // The refused removal must leave the drive served, since its files still wait there.
  expect(open.has(driveId)).toBe(true);
  expect(await manager.remove({ driveId, force: true })).toEqual({ removed: true });
  expect(open.has(driveId)).toBe(false);
  await expect(manager.remove({ driveId })).rejects.toThrow("That drive doesn't exist.");
});

test('a system without such drives says what to use instead', async () => {
  const { manager } = start({}, { bridge: undefined });
  const reason = 'Finder and Explorer drives need macOS or Windows. On Linux, use Virtual drive.';
  expect(await manager.status()).toMatchObject({ supported: false, reason, label: null, platform: 'linux' });
  // No sign-in or bucket matters here: the missing bridge is checked first.
  await expect(manager.add({ bucket: 'photos' })).rejects.toMatchObject({
    code: 'NOT_SUPPORTED',
    message: reason,
  });
});

test('what is stored and is no drive is passed over', () => {
  const stores = storesIn(home);
  const drive = {
    id: '0'.repeat(36),
    bucket: 'b',
    identity: 'me',
    region: 'r',
    displayName: 'd',
    prefix: '/a/',
  };
  // Only the first of the five is kept. The others have an id in capitals, a number for a bucket,
  // or are no objects at all.
  const drives = [drive, { ...drive, id: 'A'.repeat(36) }, { ...drive, bucket: 1 }, null, 'x'];
  stores.settings<{ drives: unknown }>('native-drives').set('drives', drives);
  // Fields that the stored drive lacks are filled in: it becomes read-only and gets the item
  // capabilities 1, which is below the manager's current version.
  expect(new SavedDrives(storesIn(home)).read()).toEqual([
    { ...drive, prefix: 'a', readOnly: true, itemCapabilities: 1 },
  ]);
});

test.each([
  ['Q3: plans?', 'Q3- plans-'],
  ['  ', 'photos'],
  ['x'.repeat(70), 'x'.repeat(64)],
  ['con', 'Corvane drive'],
])('the name %j becomes %j', (displayName, name) => {
  // With the rules of Windows, since `con` would be a usable name on Linux. The colon and question
  // mark become dashes, a blank name falls back to the bucket, and 70 characters are cut to 64.
  expect(driveDisplayName({ bucket: 'photos', prefix: '', displayName }, 'win32')).toBe(name);
});
