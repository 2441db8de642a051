/*
 * Checks that folder addresses are read into bucket and prefix, and that the suggested names pass
 * the name check.
 */
import { expect, test } from 'vitest';
import { nameFault, nameOfFolder, readFolder } from './readFolder.ts';

test.each([
  ['s3://manuals/pumps', 'pumps/', 'pumps'],
  [' s3://manuals/a b/Hüte & Co/', 'a b/Hüte & Co/', 'Hute-Co'],
  ['s3://manuals', '', 'manuals'],
  ['s3://manuals/', '', 'manuals'],
  ['s3://manuals/説明書/', '説明書/', ''],
])('%s is the folder %j, called %j', (address, prefix, name) => {
  expect(readFolder(address)).toEqual({ bucketName: 'manuals', prefix });
  expect(nameOfFolder(address)).toBe(name);
  // The Japanese folder has no letters from a to z or digits, so its suggestion is empty, which
  // nameFault would refuse.
  if (name) expect(nameFault(name)).toBeUndefined();
});

test.each(['manuals/pumps', 's3:///pumps', 'https://manuals/pumps'])('%s is no folder', (address) => {
  expect(readFolder(address)).toBeUndefined();
});
