/*
 * Follows the text that the tray is given while something waits for the user, with folder sync
 * running as a whole against the AWS that the tests start. The tests share one `status`, which
 * keeps only the latest text in `waiting`; an empty text means that nothing waits.
 */
import { renameSync, rmSync } from 'node:fs';
import { expect, test } from 'vitest';
import { startAwsForTests } from '../../../test/support/awsForTests.ts';
import { temporaryFolder } from '../../../test/support/temporaryFolder.ts';
import { testBucket } from '../testing/testBucket.ts';
import { makeConflicts, resolve } from './conflicts/testConflicts.ts';
import { TestFolderSync } from './testFolderSync.ts';

const aws = await startAwsForTests({ bucket: { Bucket: 'photos' } });
const bucket = testBucket(aws);

let waiting: string | undefined;
const status = {
  setHasAutoSyncProfiles() {},
  showSyncProgress() {},
  showWaiting(text: string) {
    waiting = text;
  },
};

test('the tray hears what waits for the user, and when nothing does any more', async () => {
  using sync = new TestFolderSync(aws.credentials);
  sync.services.status = status;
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

test.each(['syncProfile', 'pullProfile'] as const)(
  'what nobody has asked for tells that it waits for the network, before it knows of any file: %s',
  async (begin) => {
    const home = temporaryFolder();
    {
      // Passing `home` keeps the folder and its data when this one is disposed of at the end of
      // the block. The next one then goes on with a profile that has already synced.
      using before = new TestFolderSync(aws.credentials, undefined, { home });
      before.write({ a: 'a' });
      await before.sync();
    }
    using sync = new TestFolderSync(aws.credentials, undefined, { home });
    sync.services.status = status;
    const reconnect = await aws.disconnect();
    const run = sync.engine[begin]('photos', 'automatic');
    // The run cannot end before the network is back, so it is awaited only after reconnecting.
    await expect.poll(() => waiting, { timeout: 30_000 }).toBe('1 folder held up');
    await reconnect();
    await run;
    expect(waiting).toBe('');
  },
);
