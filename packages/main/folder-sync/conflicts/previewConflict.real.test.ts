/*
 * Checks what the preview tells of a conflict between a local file and an object, with `look`
 * setting up both sides before each call: empty, binary, missing and overlong content, then a
 * changed object, a deleted one and a conflict that is gone.
 */
import { rmSync } from 'node:fs';
import { expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { testBucket } from '../../testing/testBucket.ts';
import { TestFolderSync } from '../testFolderSync.ts';
import { makeConflicts } from './testConflicts.ts';

const aws = await startAwsForTests({ bucket: { Bucket: 'photos' } });
const bucket = testBucket(aws);
const { head, put } = bucket;
const limit = 64 * 1024;

test('both sides of a conflict can be looked at, whatever they are', async () => {
  using sync = new TestFolderSync(aws.credentials);
  await makeConflicts(sync, bucket);
  const { conflicts } = sync.store;
  const preview = () => sync.api.folderSyncPreviewConflict('photos', 'a');
  const text = { ok: true, relPath: 'a', localBinary: false, remoteBinary: false, truncated: false };
  const look = async (local: string | undefined, remote: string) => {
    await put('copy/a', remote);
    const { ETag = null } = await head('copy/a');
    // The preview asks for the recorded ETag, so without this each new object would count as
    // changed.
    conflicts.recordConflict({ ...conflicts.getConflict('photos', 'a')!, remoteEtag: ETag });
    if (local === undefined) rmSync(`${sync.folder}/a`);
    else sync.write({ a: local });
    return await preview();
  };
  expect(await look('é', '')).toEqual({ ...text, localText: 'é', remoteText: '' });
  // Exactly 65,536 local bytes are not cut, and a NUL byte makes the other side binary, which
  // leaves its text out.
  expect(await look('x'.repeat(limit), 'a\0b')).toEqual({
    ...{ ...text, remoteBinary: true },
    localText: 'x'.repeat(limit),
  });
  expect(await look(undefined, 'y'.repeat(limit + 1))).toEqual({
    ...{ ...text, truncated: true },
    ...{ localText: '', remoteText: 'y'.repeat(limit) },
  });
  // This time the new ETag is not recorded.
  await put('copy/a', 'newer');
  const nothing = { ...text, ok: false };
  expect(await preview()).toEqual({
    ...nothing,
    error: expect.stringMatching(/^Could not read S3 version: it has changed/),
  });
  conflicts.recordConflict({ ...conflicts.getConflict('photos', 'a')!, kind: 'remote-deleted' });
  // The object still exists, but a conflict of this kind is shown without asking S3.
  expect(await preview()).toEqual({ ...text, localText: '', remoteText: '' });
  conflicts.clearConflict('photos', 'a');
  expect(await preview()).toEqual({ ...nothing, error: 'Conflict not found' });
});
