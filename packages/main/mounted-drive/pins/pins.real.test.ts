/*
 * Pins folders of a test bucket through the program's api and checks the files, the list and the
 * messages that come of it. Each test starts its own program, but both write to the same bucket.
 * As a pin is answered before its copy has ended, the helper asks for the list until the status is
 * no longer syncing.
 */
import { readdir, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { PutObjectCommand } from '@aws-sdk/client-s3';
import type { OfflinePin, PinRequest } from '@corvane/bridge/mounted-drive/drives.ts';
import { expect, onTestFinished, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { TestDrives } from '../testDrives.ts';

const aws = await startAwsForTests({ bucket: { Bucket: 'photos' } });
const put = (Key: string, Body: string) =>
  aws.client().send(new PutObjectCommand({ Bucket: 'photos', Key, Body }));

function startProgram() {
  const program = new TestDrives(aws.credentials, aws.endpoint);
  onTestFinished(() => program.end());
  const { api } = program;
  const list = async () => (await api.virtualDriveStatus({ skipCaches: true })).pins;
  const begin = async (request: Partial<PinRequest> = {}) => {
    const reply = await api.virtualDrivePin({ bucket: 'photos', prefix: 'a/', confirm: true, ...request });
    if (!reply.success) throw new Error(reply.error);
    return reply.pin;
  };
  /** Copies a folder, and answers how that has ended. */
  const pin = async (request?: Partial<PinRequest>): Promise<OfflinePin> => {
    const { pinId } = await begin(request);
    const find = async () => (await list()).find((each) => each.pinId === pinId)!;
    await expect.poll(async () => (await find()).status).not.toBe('syncing');
    return await find();
  };
  return { program, api, begin, pin };
}

test('a folder is there whole without a network, and a refresh replaces nothing that was edited there', async () => {
  await Promise.all([put('a/one.txt', 'one'), put('a/sub/two.txt', 'two'), put('b/other.txt', 'other')]);
  const { program, api, pin } = startProgram();
  const { pinId, localPath, status, error } = await pin();
  expect({ status, error }).toEqual({ status: 'ready', error: undefined });
  const read = (name: string) => readFile(join(localPath, name), 'utf8');
  expect([await read('one.txt'), await read('sub/two.txt')]).toEqual(['one', 'two']);
  expect(await api.virtualDriveOpenPin({ pinId })).toMatchObject({ path: localPath });
  expect(program.opened).toEqual([localPath]);

  // Now one file has changed on both sides and the other in the bucket alone, so the refresh has
  // to keep the first and replace the second.
  await writeFile(join(localPath, 'one.txt'), 'edited here');
  await Promise.all([put('a/one.txt', 'newer'), put('a/sub/two.txt', 'newer')]);
  expect(await pin()).toMatchObject({
    status: 'ready',
    error: 'Not replaced, as they were edited here: one.txt',
  });
  expect([await read('one.txt'), await read('sub/two.txt')]).toEqual(['edited here', 'newer']);

  const unpin = (more = {}) => api.virtualDriveUnpin({ pinId, confirmation: pinId, ...more });
  // The id is made of hex digits, so its letters differ in upper case and the confirmation is not
  // exact.
  expect(await unpin({ confirmation: pinId.toUpperCase() })).toMatchObject({ success: false });
  expect(await unpin()).toMatchObject({ code: 'EDITED_FILES', error: expect.stringContaining('one.txt') });
  expect(await unpin({ discardEdited: true })).toEqual({ success: true });
  // The pin's folder is gone with its content and record; only the list is left.
  expect(await readdir(join(program.home, 'virtual-drive-pins'))).toEqual(['pins.json']);
});

test('a copy that opens nothing has failed, and one that is interrupted says so', async () => {
  await put('a/one.txt', 'one');
  const { program, begin, pin } = startProgram();
  // The object was stored without encryption, so no password opens it. The copy ends without files
  // while the bucket has one, which is what makes it an error.
  expect(await pin({ cryptPassword: 'wrong password' })).toMatchObject({
    status: 'error',
    error: 'Nothing in this folder can be opened with these encryption passwords.',
  });
  const { promise: delay, resolve } = Promise.withResolvers<void>();
  onTestFinished(() => resolve());
  // Holds back the object, so that the copy is still running when the second pin and the sign-out
  // come.
  aws.fault({ key: 'a/one.txt' }, { delay });
  await begin();
  await expect(begin()).rejects.toThrow('This offline pin is already refreshing');
  program.signOut();
  // A new pin goes to the end of the list, so the last entry is the copy without a password and
  // not the one that failed before.
  await expect
    .poll(async () => (await program.api.virtualDriveStatus({ skipCaches: true })).pins.at(-1))
    .toMatchObject({ status: 'error', error: 'Stopped, because you went to another account.' });
});
