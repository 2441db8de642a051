/*
 * Checks which local paths the policy lets the window name. The table and the wording test run on
 * invented systems whose realpath is a plain function, so they don't depend on the machine's
 * folders. The last group makes real folders and a real link, and passes realpathSync to see that
 * a path is judged by where it leads.
 */
import { mkdirSync, mkdtempSync, realpathSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { checkLocalPathAllowed, type PathEnvironment, type PathPurpose } from './localPathPolicy.ts';

const linux: PathEnvironment = {
  homeDir: '/home/dev',
  tempDir: '/var/tmp/dev',
  userDataDir: '/data/corvane',
  platform: 'linux',
  // Acts as if each path exists and none is a link, so the policy compares paths as resolved text.
  realpath: (path) => path,
};
const mac: PathEnvironment = {
  ...linux,
  homeDir: '/Users/dev',
  tempDir: '/var/folders/dev',
  platform: 'darwin',
  // Turns /tmp/x into /private/tmp/x. The allowed roots go through the same function, so the two
  // still match.
  realpath: (path) => path.replace(/^\/(?=tmp|var)/, '/private/'),
};
/**
 * A temp folder that is a bare drive root is dropped from the allowed ones, so D:\a.txt is
 * refused.
 */
const windows: PathEnvironment = {
  ...linux,
  homeDir: 'C:\\Users\\dev',
  tempDir: 'D:\\',
  userDataDir: '',
  platform: 'win32',
};

// Rows without an environment or purpose are judged on linux for reading. /home/devops/file starts
// with /home/dev but not with /home/dev/, so it is refused.
it.each<[path: unknown, allowed: boolean, environment?: PathEnvironment, purpose?: PathPurpose]>([
  ['/home/dev', true],
  ['/home/dev/a/../b', true],
  ['/data/corvane/x', true],
  ['/home/devops/file', false],
  ['/home/dev/../other/file', false],
  ['/HOME/dev/file', false],
  ['/etc/passwd', false, { ...linux, homeDir: '/' }],
  ['/var/tmp/dev/x', true, { ...linux, homeDir: '/' }],
  ['/etc/passwd', false, { ...linux, userDataDir: '' }],
  ['/tmp/x', true],
  ['/tmp/x', false, linux, 'write'],
  ['/tmp/x', true, mac],
  ['/tmp/x', false, mac, 'write'],
  ['C:\\Users\\dev\\a.txt', true, windows],
  ['C:\\Users\\dev\\..\\other\\a.txt', false, windows],
  ['D:\\a.txt', false, windows],
  ['', false],
  [7, false],
])('judges %j: %s', (path, valid, environment = linux, purpose = 'read') => {
  expect(checkLocalPathAllowed(path, environment, purpose).valid).toBe(valid);
});

it('names the folders that are allowed', () => {
  const error = (environment: PathEnvironment, purpose?: PathPurpose) =>
    checkLocalPathAllowed('/etc/passwd', environment, purpose);
  const refusal = (folders: string) => ({
    valid: false,
    error: `File path is outside allowed directories. Choose a location in ${folders}.`,
  });
  expect(error(windows)).toEqual(refusal('your user folder, its temp folder or the app data folder'));
  expect(error(linux)).toEqual(
    refusal('your home folder, a temp folder (such as /tmp) or the app data folder'),
  );
  expect(error(linux, 'write')).toEqual(refusal('your home folder, your temp folder or the app data folder'));
});

describe('through links', () => {
  let folder: string;
  let environment: PathEnvironment;

  beforeAll(() => {
    folder = realpathSync(mkdtempSync(join(tmpdir(), 'corvane-paths-')));
    for (const name of ['home', 'outside']) mkdirSync(join(folder, name));
    writeFileSync(join(folder, 'outside', 'secret'), '');
    // A junction needs no special rights on Windows; other systems ignore the type.
    symlinkSync(join(folder, 'outside'), join(folder, 'home', 'link'), 'junction');
    environment = {
      homeDir: join(folder, 'home'),
      tempDir: join(folder, 'temp'),
      userDataDir: '',
      platform: process.platform,
      realpath: realpathSync,
    };
  });
  afterAll(() => rmSync(folder, { recursive: true }));

  // Nothing named new or temp exists. For home/link/new/deeper the policy climbs to home/link,
  // which resolves to outside, and judges outside/new/deeper.
  it.each([
    ['home/new/file', true],
    ['temp/new', true],
    ['home/link/secret', false],
    ['home/link/new', false],
    ['home/link/new/deeper', false],
  ])('judges %s by where it lies: %s', (path, valid) => {
    expect(checkLocalPathAllowed(join(folder, path), environment, 'write').valid).toBe(valid);
  });
});
