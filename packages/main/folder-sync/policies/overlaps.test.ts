/*
 * Checks when `findOverlap` reports another profile as being in the way, on the local side or in
 * the bucket. Real folders and a link are made anew for each test, because local places are
 * compared only after they are looked up on the disk. Each case compares the kind, the exactness
 * and the position of the profile that was found.
 */
import { mkdirSync, symlinkSync } from 'node:fs';
import { join } from 'node:path';
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { beforeEach, expect, test } from 'vitest';
import { temporaryFolder } from '../../../../test/support/temporaryFolder.ts';
import { findOverlap } from './overlaps.ts';

let folder: string;
beforeEach(() => {
  folder = temporaryFolder();
  // On a drive that ignores case, "A" is there already as "a"; `recursive` keeps that from being
  // an error.
  for (const name of ['a', 'a/b', 'a2', 'A']) mkdirSync(join(folder, name), { recursive: true });
  symlinkSync(join(folder, 'a'), join(folder, 'link'));
});

const profile = (
  name: string,
  bucketName: string,
  s3Prefix: string,
  more: Partial<FolderSyncProfile> = {},
) => {
  // Profiles with the same three values share an id, and `findOverlap` skips those as the
  // profile's own record.
  const id = `${name} ${bucketName} ${s3Prefix}`;
  const place = { localPath: join(folder, name), bucketName, s3Prefix };
  return { id, enabled: true, region: 'eu-west-1', ...place, ...more } as FolderSyncProfile;
};

async function find(one: FolderSyncProfile, ...others: FolderSyncProfile[]) {
  const found = await findOverlap(one, others);
  // The position is found by identity, so a copy of a profile counts as another one.
  return found && [found.kind, found.exact, others.indexOf(found.profile)];
}

// Rows for the local side use bucket "y", so the bucket cannot cause the hit; rows for the remote
// side use the separate folder "a2". Prefix "12" becomes "/12", which does not lie in "/1".
test.each<[string, [string, string, string], unknown]>([
  ['the same folder', ['a/', 'y', '1'], ['local', true, 0]],
  ['a link to it', ['link', 'y', '1'], ['local', true, 0]],
  ['a folder inside', ['a/b', 'y', '1'], ['local', false, 0]],
  ['a folder around', ['.', 'y', '1'], ['local', false, 0]],
  ['the same prefix', ['a2', 'x', '1'], ['remote', true, 0]],
  ['a prefix inside', ['a2', 'x', '1/2'], ['remote', false, 0]],
  ['a whole bucket', ['a2', 'x', ''], ['remote', false, 0]],
  ['only its neighbours', ['a2', 'x', '12'], undefined],
  ['another bucket', ['a2', 'y', '1'], undefined],
  // On a drive that tells them apart.
  ...(process.platform === 'linux'
    ? ([['a name in another case', ['A', 'x', 'I'], undefined]] as [
        string,
        [string, string, string],
        undefined,
      ][])
    : []),
])('another profile is in the way with %s', async (_, other, expected) => {
  expect(await find(profile('a', 'x', '1'), profile(...other))).toEqual(expected);
});

test('a disabled profile and its own record are not in the way, another name for the Region is', async () => {
  const one = profile('a', 'x', '1');
  const other = profile('a2', 'x', '1', { region: 'EU' });
  // Position 0 is the profile itself and 1 the disabled copy, so 2 is the first that counts.
  expect(await find(one, one, { ...other, enabled: false }, other)).toEqual(['remote', true, 2]);
});
