/*
 * Checks which folders are refused for syncing, and with which reason. A table feeds invented
 * homes and data folders of three platforms to `forbiddenPlace`, which only compares texts, so the
 * Windows rows run on Linux, too. The last test goes through `forbiddenFolder` with a real link on
 * the disk.
 */
import { mkdirSync, symlinkSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '../../../../test/support/temporaryFolder.ts';
import { type FolderPlaces, forbiddenFolder, forbiddenPlace } from './forbiddenFolders.ts';

const linux: FolderPlaces = { platform: 'linux', home: '/home/ada', userData: '/home/ada/.config/app' };
const mac: FolderPlaces = {
  platform: 'darwin',
  home: '/Users/ada',
  userData: '/Users/ada/Library/Application Support/app',
};
const windows: FolderPlaces = {
  platform: 'win32',
  home: 'C:\\Users\\Ada',
  userData: 'C:\\Users\\Ada\\AppData\\Roaming\\app',
};

// The first rule that fits gives the reason, so the rows also pin the order of the rules: "/home"
// is refused for the app's data inside it. Names that merely begin alike, such as "apple" beside
// "app" or "/variety" beside "/var", must pass.
test.each<[FolderPlaces, string, RegExp | undefined]>([
  [linux, '/', /root of a drive/],
  [linux, '/home/ada', /entire home/],
  [linux, '/home', /data of this app/],
  [linux, '/home/ada/.config', /data of this app/],
  [linux, '/home/ada/.config/app/logs', /data of this app/],
  [linux, '/home/ada/.config/apple', undefined],
  [linux, '/home/ada/photos', undefined],
  [linux, '/mnt/photos', undefined],
  [linux, '/etc', /system path \/etc\./],
  [linux, '/var/lib/x', /system path \/var\./],
  [linux, '/variety', undefined],
  // All homes in /var.
  [
    { ...linux, home: '/var/home/ada', userData: '/var/home/ada/.config/app' },
    '/var/home/ada/photos',
    undefined,
  ],
  [mac, '/private/tmp/x', /system path \/private\./],
  [mac, '/Users/ada/Library/Mail', /~\/Library/],
  [mac, '/Volumes/photos', undefined],
  [windows, 'D:\\', /root of a drive/],
  [windows, '\\\\server\\share\\', /root of a drive/],
  [windows, '\\\\server\\share\\photos', undefined],
  [windows, 'c:\\users\\ada', /entire home/],
  [windows, 'C:\\WINDOWS\\Temp', /system path C:\\Windows\./],
  [windows, 'C:\\Users\\Ada\\Photos', undefined],
])('%o %s', (places, folder, reason) => {
  const found = forbiddenPlace(folder, places);
  if (reason) expect(found).toMatch(reason);
  else expect(found).toBeUndefined();
});

test('a folder is judged by where its links lead', async () => {
  const folder = temporaryFolder();
  mkdirSync(join(folder, 'data'));
  symlinkSync(join(folder, 'data'), join(folder, 'link'));
  // As bare names, "link" and "data" are neighbours and neither holds the other. The reason can
  // only come once the link is resolved to "data".
  expect(await forbiddenFolder(join(folder, 'link'), join(folder, 'data'))).toMatch(/data of this app/);
});
