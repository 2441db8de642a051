import { renameSync, rmSync } from 'node:fs';
import { expect, test } from 'vitest';
import { startAwsForTests } from '../../../test/support/awsForTests.ts';
import { testBucket } from '../testing/testBucket.ts';
import { makeConflicts, resolve } from './conflicts/testConflicts.ts';
import { TestFolderSync } from './testFolderSync.ts';

const aws = await startAwsForTests({ bucket: { Bucket: 'photos' } });
const bucket = testBucket(aws);

test('the tray hears what waits for the user, and when nothing does any more', async () => {
  using sync = new TestFolderSync(aws.credentials);
  let waiting: string | undefined;
  const showWaiting = (text: string) => {
    waiting = text;
  };
  sync.services.status = { setHasAutoSyncProfiles() {}, showSyncProgress() {}, showWaiting };
  await makeConflicts(sync, bucket);
  expect(waiting).toBe('1 conflict to decide');
  await resolve(sync, 'remote');
  expect(waiting).toBe('');

  rmSync(`${sync.folder}/a`);
  await sync.sync();
  expect(waiting).toBe('1 sync to approve');
  await sync.api.folderSyncConfirmPendingSync('photos');
  await sync.engine.untilFree('photos');
  expect(waiting).toBe('');

  renameSync(sync.folder, `${sync.folder} elsewhere`);
  await sync.sync();
  expect(waiting).toBe('1 folder held up');
  await sync.api.folderSyncDeleteProfile('photos');
  expect(waiting).toBe('');
});
