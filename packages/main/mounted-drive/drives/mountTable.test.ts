/*
 * Checks how folders are found in the output of `mount`, and which process numbers are refused as
 * a drive's rclone.
 */
import { expect, test } from 'vitest';
import { createDriveSystem, mountTableHas } from './mountTable.ts';

/**
 * Covers lines with and without ` type `, a source that itself contains ` on ` and ` type `, and a
 * space written as `\040`.
 */
const table = [
  ':s3{a}:photos on /home/me/My Drive (2) type fuse.rclone (rw,nosuid)',
  ':s3{a}:b on /odd type on /home/me/Drive2 type fuse.rclone (rw)',
  'macfuse on /Users/me/Fotos (alt) (macfuse, nodev)',
  'rclone on /mnt/a\\040b type fuse.rclone (rw)',
].join('\n');

test.each([
  ['/home/me/My Drive (2)', true],
  ['/home/me/Drive2', true],
  ['/home/me/Drive', false],
  ['/Users/me/Fotos (alt)', true],
  ['/mnt/a b', true],
  ['/mnt', false],
])('finds %s in the mount table: %s', (folder, isMounted) => {
  expect(mountTableHas(table, folder)).toBe(isMounted);
});

test('takes no other process for the rclone of a drive', async () => {
  const { isRcloneProcess } = createDriveSystem();
  // This test's own process is alive but not rclone; the other values are no valid process
  // numbers.
  for (const pid of [process.pid, 0, -1, 1.5, '1']) expect(await isRcloneProcess(pid, '/')).toBe(false);
});
