/*
 * Checks the parts of the rclone code that can be tested without running rclone or reaching a
 * server. The search for the program works on real files in a temporary folder; the other tests
 * pass plain values in and compare what comes out. Error messages and whole command lines are
 * compared as text, so a change of wording or of argument order shows up here.
 */
import { chmodSync, mkdirSync, symlinkSync, writeFileSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '../../../../test/support/temporaryFolder.ts';
import { validateVirtualDriveCacheOptions } from './cacheOptions.ts';
import { cryptIdentityFor, validateRcloneCryptOptions } from './cryptOptions.ts';
import { baseRcloneEnvironment } from './environment.ts';
import { bundledRclonePath, findRcloneOnPath } from './findRclone.ts';
import { buildVirtualDriveMountArgs } from './mountArgs.ts';
import { parseRcloneVersion, rcloneSupportsNfsMount } from './rcloneVersion.ts';
import { buildVirtualDriveRemote, refuseUnreachablePrefix } from './remote.ts';
import { parseRcAddress, uploadStateFromStats } from './remoteControl.ts';

// Left out on Windows, where the search looks for `rclone.exe` and the permission bits set here do
// not decide what can be run.
test.runIf(process.platform !== 'win32')(
  'takes the first rclone of the search path that can be run, and no link to another program',
  async () => {
    const folder = temporaryFolder();
    const program = (...path: string[]) => {
      const file = join(folder, ...path);
      mkdirSync(join(file, '..'), { recursive: true });
      writeFileSync(file, '');
      chmodSync(file, 0o755);
      return file;
    };
    const found = program('own', 'rclone');
    program('snap', 'run-snap');
    // The link is called rclone but resolves to `run-snap`, and it is the resolved name that the
    // search checks.
    symlinkSync('run-snap', join(folder, 'snap', 'rclone'));
    mkdirSync(join(folder, 'links'));
    symlinkSync(found, join(folder, 'links', 'rclone'));
    const find = (...names: string[]) =>
      findRcloneOnPath({ PATH: names.map((name) => join(folder, name)).join(delimiter) });
    // The folder `none` does not exist and is passed over. The answer is the resolved path, so it
    // equals `found` although the search path names the link; this also needs the temporary
    // folder's own path to be free of links.
    expect(await find('none', 'links')).toBe(found);
    // The search ends at the first program that can be run. As that one is refused afterwards, the
    // good link in the second folder is not tried.
    expect(await find('snap', 'links')).toBeUndefined();
    chmodSync(found, 0o644);
    expect(await find('own')).toBeUndefined();
  },
);

test('knows the copy of an installed program alone', () => {
  const path = (platform: NodeJS.Platform, packaged = true) =>
    bundledRclonePath({ platform, packaged, resourcesFolder: 'R' });
  // The separators follow the platform that is passed in, not the one the test runs on, so these
  // results are the same everywhere.
  expect(['win32', 'darwin', 'linux', 'aix'].map((platform) => path(platform as NodeJS.Platform))).toEqual([
    'R\\rclone\\rclone.exe',
    'R/rclone/rclone',
    'R/rclone/rclone',
    undefined,
  ]);
  expect(path('linux', false)).toBeUndefined();
});

// Tags of `none` give an empty list, while a missing line gives null for "not known". The last row
// lacks the `v`, so no version is read, and without a version NFS counts as unsupported. 1.64 is
// just below the 1.65 that is needed.
test.each([
  ['rclone v1.75.2\n- go/tags: cmount, foo', 'v1.75.2', ['cmount', 'foo'], true],
  ['rclone v1.66.0-beta.7000\n- go/tags: none', 'v1.66.0-beta.7000', [], true],
  ['rclone v1.64.2', 'v1.64.2', null, false],
  ['rclone 1.66.0', null, null, false],
])('reads %j', (output, version, goTags, supportsNfs) => {
  expect(parseRcloneVersion(output)).toEqual({ version, goTags });
  expect(rcloneSupportsNfsMount(version)).toBe(supportsNfs);
});

const mountInput = {
  ...{ method: 'mount' as const, remote: ':s3:photos/2024', mountPath: '/mnt', region: 'eu-west-1' },
  ...{ endpoint: null, encrypted: false, readOnly: false, cacheFolder: '/cache', volumeName: 'b'.repeat(40) },
};

test('mounts at AWS with what was chosen, and names no password or key', () => {
  const args = (changes: object, options = {}) => {
    // It is the presence of the key that counts, not its value: `readOnly: false` in `changes`
    // would be checked as a read-only drive too.
    const cacheOptions = validateVirtualDriveCacheOptions(options, 'readOnly' in changes);
    return buildVirtualDriveMountArgs({ ...mountInput, cacheOptions, platform: 'linux', ...changes }).join(
      ' ',
    );
  };
  expect(args({})).toBe(
    'mount :s3:photos/2024 /mnt --dir-cache-time 1m --poll-interval 0 --rc --rc-addr 127.0.0.1:0 --log-level NOTICE --s3-provider AWS --s3-region eu-west-1 --s3-env-auth=true --s3-no-check-bucket=true --vfs-cache-mode writes --cache-dir /cache --vfs-write-back 5s --vfs-cache-max-size 10240M --vfs-cache-max-age 168h',
  );
  // A read-only drive without a chosen mode gets `off`, so the cache folder from `mountInput` does
  // not appear.
  expect(args({ encrypted: true, readOnly: true, remote: 'crypt:' })).toBe(
    'mount crypt: /mnt --dir-cache-time 1m --poll-interval 0 --rc --rc-addr 127.0.0.1:0 --log-level NOTICE --read-only --vfs-cache-mode off',
  );
  const endpoint = { endpoint: 'https://s3.example', forcePathStyle: false };
  // The name of 40 letters is cut to 32, and the full cache raises the directory time from one
  // minute to five.
  expect(args({ endpoint, platform: 'win32' }, { cacheMode: 'full' })).toMatch(
    /--dir-cache-time 5m .* --volname b{32} --s3-provider Other .* --s3-endpoint https:\/\/s3\.example --s3-force-path-style=false /,
  );
});

// The first two rows fail in the same check: 127 is one below the limit, and "much" becomes NaN.
test.each([
  [{ cacheMaxSizeMiB: 127 }, true, 'Cache size must be between 128 MiB and 1 TiB'],
  [{ cacheMaxSizeMiB: 'much' }, true, 'Cache size must be between 128 MiB and 1 TiB'],
  [{ cacheMaxAgeHours: 8761 }, true, 'Cache age must be between 1 hour and 1 year'],
  [{ cacheMode: 'writes' }, true, 'Write caching requires a read/write mount'],
  [{ cacheMode: 'some' }, false, 'Cache mode must be off, writes, or full'],
])('refuses %j', (options, readOnly, reason) => {
  expect(() => validateVirtualDriveCacheOptions(options as object, readOnly)).toThrow(reason);
});

test('refuses a folder in whose place rclone would show another', () => {
  // Only one slash at the end is forgiven. `a//` becomes `a/`, whose last name is empty, and `/a/`
  // becomes `/a`, whose first name is.
  for (const prefix of ['/a/', 'a//b/', 'a//', 'a/../b/', './']) {
    expect(() => refuseUnreachablePrefix(prefix), prefix).toThrow('would show another folder');
  }
  // `..b` is an ordinary name, because dots are refused only where they make up the whole name.
  for (const prefix of ['', 'a', 'a/b/', 'a/..b/']) refuseUnreachablePrefix(prefix);
  expect(buildVirtualDriveRemote(' photos ', 'a/b/')).toBe(':s3:photos/a/b');
  expect(() => buildVirtualDriveRemote('a:b', '')).toThrow('Bucket name is not safe');
  expect(() => buildVirtualDriveRemote('photos', 'a\nb')).toThrow('Prefix contains control characters');
});

test('tells drives apart by both passwords', () => {
  const identity = (cryptPassword: string, cryptSaltPassword?: string) =>
    cryptIdentityFor(validateRcloneCryptOptions({ cryptPassword, cryptSaltPassword }));
  // The four are `plain`, the hash of the password alone, and two hashes of the password together
  // with its salt.
  const all = [identity(''), identity('password'), identity('password', 'a'), identity('password', 'b')];
  expect(new Set(all).size).toBe(4);
  expect(identity('', 'salt')).toBe('plain');
  expect(() => identity('7 chars')).toThrow('between 8 and 1024 characters');
});

test('hands on neither the keys nor the rclone settings of the user', () => {
  const env = { HOME: '/home', AWS_SECRET_ACCESS_KEY: 'secret', RCLONE_CONFIG: '/own', PATH: '/bin' };
  expect(baseRcloneEnvironment('linux', env)).toEqual({
    HOME: '/home',
    PATH: '/bin',
    RCLONE_CONFIG: '/dev/null',
  });
});

test('hears where rclone takes orders, on this computer alone, and how many files are on their way', () => {
  const line = (host: string) =>
    `2027/01/02 09:02:02 NOTICE: Serving remote control on http://${host}:35639/`;
  expect(parseRcAddress(line('127.0.0.1'))).toBe('127.0.0.1:35639');
  expect(parseRcAddress(line('10.0.0.1'))).toBeUndefined();
  // Negative counts become 0, numbers given as text are converted, and the missing `erroredFiles`
  // becomes 0 by way of NaN.
  expect(uploadStateFromStats({ diskCache: { uploadsQueued: -3, uploadsInProgress: '5' } })).toEqual({
    queued: 0,
    inProgress: 5,
    errored: 0,
  });
  expect(uploadStateFromStats({})).toEqual({ queued: 0, inProgress: 0, errored: 0 });
});
