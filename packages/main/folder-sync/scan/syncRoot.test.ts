/*
 * Takes one temporary folder from empty to marked, and checks at each step whether a profile with
 * history may still sync it.
 */
import { mkdirSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '../../../../test/support/temporaryFolder.ts';
import { ensureSyncRootMarker, syncRootIdentityError } from './syncRoot.ts';

test('takes an empty folder that has synced before for a drive that is not mounted', async () => {
  const root = temporaryFolder();
  // Both entries are among the default excludes, so the folder still counts as empty.
  writeFileSync(join(root, '.DS_Store'), '');
  mkdirSync(join(root, '.git'));
  const refusal = `The sync folder "${root}" is empty and has no .mirelo-sync marker`;
  expect(await syncRootIdentityError(root, true)).toContain(refusal);
  expect(await syncRootIdentityError(root, false)).toBeUndefined();
  // A folder that cannot be read is not called empty; that failure is reported elsewhere.
  expect(await syncRootIdentityError(join(root, 'gone'), true)).toBeUndefined();
  await ensureSyncRootMarker(root);
  expect(readdirSync(root)).not.toContain('.mirelo-sync');

  writeFileSync(join(root, 'letter'), '');
  expect(await syncRootIdentityError(root, true)).toBeUndefined();
  await ensureSyncRootMarker(root);
  rmSync(join(root, 'letter'));
  expect(readdirSync(root)).toContain('.mirelo-sync');
  // Empty again, but now the marker vouches for it.
  expect(await syncRootIdentityError(root, true)).toBeUndefined();
});
