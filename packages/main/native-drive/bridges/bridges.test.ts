/*
 * Tests the bridges that show drives in Explorer and in Finder, without needing either. Explorer's
 * helper is played by a shell script that logs its arguments, so starts, restarts and removals can
 * be counted from a file; Finder's native module is played by an object that records its calls. A
 * fresh temporary folder before each test holds the script, its log, the drive folders and the
 * shared container. The remaining tables check the reasons given when a system cannot show drives.
 */
import {
  chmodSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  rmSync,
  statSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { DriveRpcServer } from '../rpc/driveRpcServer.ts';
import { driveScopedToken } from '../rpc/tokens.ts';
import { CloudFilesBridge, driveFolderName } from './cloudFilesBridge.ts';
import { FileProviderBridge } from './fileProviderBridge.ts';
import type { FileProviderModule } from './fileProviderModule.ts';
import { findWindowsFault } from './windowsFault.ts';

let home: string;
beforeEach(() => {
  home = mkdtempSync(join(tmpdir(), 'corvane-bridges-'));
});
afterEach(() => rmSync(home, { recursive: true }));

/**
 * Shared by the tests of both bridges. Its engine is an empty object, which is enough because no
 * test here sends it a drive request.
 */
const server = new DriveRpcServer({ engine: {} as never, getLaunchToken: () => '', onHello() {} });
const system = { openPath: vi.fn(async () => {}), openExternal: vi.fn(async () => {}) };
/**
 * `readOnly` is true, which the command line test relies on for `--read-only`. `location` is null
 * because the drive has no folder yet.
 */
const drive = {
  ...{
    id: 'drive',
    displayName: 'Photos',
    bucket: 'photos',
    prefix: '',
    region: 'us-east-1',
    readOnly: true,
  },
  ...{ identity: 'me', profile: null, endpoint: null, createdAt: '', itemCapabilities: 2, location: null },
};

/** Explorer's helper, as a script that notes how it was called. */
function explorer(script: string) {
  const helperPath = join(home, 'helper');
  // The call is logged before the test's own script runs, so a helper that fails at once is still
  // counted. Paths are written out in full, since the helper does not get HOME.
  writeFileSync(helperPath, `#!/bin/sh\necho "$@" >> ${home}/calls\n${script}`);
  chmodSync(helperPath, 0o700);
  // `findSystemFault` answers undefined so that the bridge works off Windows, and the single short
  // delay keeps restarts from slowing the tests.
  const bridge = new CloudFilesBridge({
    ...{ helperPath, server, launchToken: 'launch', system, findSystemFault: () => undefined },
    ...{ drivesRoot: join(home, 'drives'), restartDelays: [1] },
  });
  // The log does not exist until the first call, which has to count as no calls and not as an
  // error.
  const calls = () =>
    existsSync(`${home}/calls`) ? readFileSync(`${home}/calls`, 'utf8').trim().split('\n') : [];
  return { bridge, calls };
}

test('a helper shows a drive until the bridge stops, and learns of its token from its environment alone', async () => {
  // `cat` keeps the helper alive until its input closes, and `ended` is written only after that.
  // Its presence right after `stop` shows that the bridge let the helper finish and waited for it.
  const { bridge, calls } = explorer(`env > ${home}/env; cat; echo done > ${home}/ended`);
  const location = await bridge.addDrive(drive);
  expect(location).toBe(join(home, 'drives/Photos'));
  await expect.poll(() => existsSync(`${home}/env`)).toBe(true);
  const [call = ''] = calls();
  expect(call).toMatch(
    /^serve --drive-id drive --root .*\/drives\/Photos --name Photos --icon .*,0 --read-only$/,
  );
  // The shell creates the file before `env` fills it, so its content is polled for as well as its
  // existence.
  await expect
    .poll(() => readFileSync(`${home}/env`, 'utf8'))
    .toContain(`CORVANE_DRIVE_TOKEN=${driveScopedToken('launch', 'drive')}`);
  // Shows that the helper gets a chosen environment and not a copy of the program's own.
  expect(readFileSync(`${home}/env`, 'utf8')).not.toContain('HOME=');
  // A running helper is not yet a connected one: that takes its hello, and ends with `stop`.
  expect(bridge.isConnected('drive')).toBe(false);
  bridge.noteHello('drive');
  expect(bridge.isConnected('drive')).toBe(true);
  await bridge.stop();
  expect([existsSync(`${home}/ended`), bridge.isConnected('drive')]).toEqual([true, false]);
});

test('a helper that ends by itself is started again, but not for ever', async () => {
  const { bridge, calls } = explorer('exit 3');
  await bridge.addDrive(drive);
  // Six calls are the first start and five restarts. A new configuration then starts the helper
  // again, this time without `--read-only`.
  await expect.poll(calls).toHaveLength(6);
  await bridge.applyConfig({ ...drive, location: home, readOnly: false });
  await expect.poll(() => calls().length).toBeGreaterThan(6);
  expect(calls().at(-1)).not.toContain('--read-only');
  await bridge.stop();
});

test('a drive with files that are not on S3 goes on, and so does one that cannot be removed', async () => {
  // `serve` stays until its input closes. A forced removal prints a line of noise before its JSON,
  // so the bridge must find the answer among other output. Other calls print the prepared answer
  // and exit with 1.
  const { bridge, calls } = explorer(`
    case "$1 $*" in
      serve*) cat;;
      *--force) echo noise; echo '{"unregistered":true}';;
      *) cat ${home}/answer; exit 1;;
    esac`);
  const location = await bridge.addDrive(drive);
  const shown = { ...drive, location };
  // A refused removal must bring the drive back, which shows as one more `serve` each time: two
  // after the unsynced files, three after the error.
  const serves = () => calls().filter((call) => call.startsWith('serve')).length;
  const answer = (text: string) => writeFileSync(`${home}/answer`, text);
  answer(JSON.stringify({ unsynced: Array.from({ length: 250 }, (_, index) => `${index}.txt`) }));
  // The helper names 250 files, but the bridge passes on no more than 200.
  expect((await bridge.removeDrive(shown, { force: false })).unsynced).toHaveLength(200);
  await expect.poll(serves).toBe(2);
  answer('{"error":"It is in use."}');
  await expect(bridge.removeDrive(shown, { force: false })).rejects.toThrow('It is in use.');
  await expect.poll(serves).toBe(3);
  answer('nothing');
  // Output that is not JSON gives no reason to show, so the exit code is reported instead.
  await expect(bridge.removeDrive(shown, { force: false })).rejects.toThrow('helper exited with code 1.');
  expect(await bridge.removeDrive(shown, { force: true })).toEqual({});
  await bridge.stop();
});

test('a folder gets a name that Windows allows and no other one has', () => {
  // The colon and question mark become dashes and the trailing dot and space go, leaving `Q3-
  // plans-`. That is taken, as case does not count, and so is `(2)`, hence `(3)`. A name of only
  // dots and spaces leaves nothing and gets the default.
  expect(driveFolderName('Q3: plans?. ', ['q3- plans-', 'Q3- plans- (2)'])).toBe('Q3- plans- (3)');
  expect(driveFolderName(' .. ', [])).toBe('Corvane drive');
});

test.each([
  [{ platform: 'linux' }, 'Explorer drives need Windows.'],
  [{ release: '10.0.15063' }, 'Explorer drives need Windows 10 version 1709 or later.'],
  [{ execPath: 'C:\\Program Files\\WindowsApps\\Corvane\\corvane.exe' }, /Microsoft Store edition/],
  [{}, undefined],
])('Explorer shows drives on %j: %s', (more, fault) => {
  // The base is a system without fault, and a row changes one field of it, so the reported fault
  // can come only from that field. Build 16299 is version 1709, the oldest that is accepted; 15063
  // came before it.
  const found = findWindowsFault({
    platform: 'win32',
    release: '10.0.16299',
    execPath: 'C:\\corvane.exe',
    ...more,
  });
  if (fault) expect(found).toMatch(fault);
  else expect(found).toBeUndefined();
});

/** Finder, as its native module tells of it. */
function finder(more: Partial<FileProviderModule> = {}, options = {}) {
  const calls: unknown[][] = [];
  // Makes an async method that logs its name and arguments in `calls` and then gives a fixed
  // answer.
  const note =
    <Result>(name: string, result?: Result) =>
    async (...args: unknown[]) => {
      calls.push([name, ...args]);
      return result as Result;
    };
  const module: FileProviderModule = {
    appGroup: () => 'group',
    groupContainerPath: () => join(home, 'container'),
    addDomain: note('addDomain'),
    listDomains: note('listDomains', [{ id: 'drive', userEnabled: false }]),
    userVisibleURL: note('userVisibleURL', '/Volumes/Photos'),
    signal: note('signal'),
    reimport: note('reimport'),
    removeDomain: note('removeDomain', '/kept'),
    ...more,
  };
  // `options` comes last and so can replace the defaults. Release 22 is the Darwin of macOS 13;
  // 21.6.0, used further down, belongs to macOS 12.
  const bridge = new FileProviderBridge({
    ...{ loadModule: () => module, server, launchToken: 'launch', system },
    ...{ platform: 'darwin', release: '22.1.0', execPath: '/Applications/Corvane', ...options },
  });
  return { bridge, calls };
}

test("Finder's drives have their folder, their socket and their token", async () => {
  const { bridge, calls } = finder();
  expect(bridge.findObstacle()).toBeUndefined();
  await bridge.start();
  const container = join(home, 'container');
  expect(readFileSync(join(container, 't'), 'utf8')).toBe('launch');
  // The mask drops the file type bits from `mode`. What is left must let only the owner use the
  // socket.
  expect(statSync(join(container, 's')).mode & 0o777).toBe(0o600);

  // The extension could have put a link there.
  mkdirSync(join(home, 'theirs'));
  // `addDrive` must replace this link with a real folder. If it followed the link, the drive's
  // staging folder would appear in `theirs`, which is checked below.
  symlinkSync(join(home, 'theirs'), join(container, 'Staging'));
  expect(await bridge.addDrive(drive)).toBe('/Volumes/Photos');
  expect(statSync(join(container, 'Staging/drive')).mode & 0o777).toBe(0o700);
  expect(existsSync(join(home, 'theirs/drive'))).toBe(false);

  // The module lists the domain with `userEnabled` false, which is what makes the drive count as
  // waiting.
  expect(await bridge.findWaiting()).toEqual(new Set(['drive']));
  expect(await bridge.removeDrive(drive, { force: false })).toEqual({ preservedAt: '/kept' });
  // A removal without force passes true as the last argument, and the path that the module answers
  // with comes back as `preservedAt`.
  expect(calls.at(-1)).toEqual(['removeDomain', 'drive', true]);
  await bridge.stop();
  expect(existsSync(join(container, 's'))).toBe(false);
});

test.each([
  [{ platform: 'win32' }, {}, 'Finder drives need macOS.'],
  [{ release: '21.6.0' }, {}, /macOS 13 Ventura or later/],
  [{ loadModule: () => undefined }, {}, /doesn't include the Finder drive extension/],
  [{}, { appGroup: () => '' }, /isn't signed for Finder drives/],
  [{}, { groupContainerPath: () => '' }, /shared container/],
  [{ execPath: '/private/AppTranslocation/x/Corvane' }, {}, /temporary copy/],
])('Finder shows no drives with %j: %s', (options, module, reason) => {
  expect(finder(module, options).bridge.findObstacle()).toMatch(reason);
});

// The code is recognised with and without the word "error" before it. An unknown message must come
// through unchanged, which the anchors in the last pattern check.
test.each([
  ['NSFileProviderErrorDomain error -2011', /turned off in System Settings/],
  ['The operation failed (NSFileProviderErrorDomain -2002).', /temporary copy/],
  ['Something else', /^Something else$/],
])('a domain that cannot be added because of "%s" is explained', async (message, reason) => {
  const { bridge } = finder({ addDomain: () => Promise.reject(new Error(message)) });
  await expect(bridge.addDrive(drive)).rejects.toThrow(reason);
});
