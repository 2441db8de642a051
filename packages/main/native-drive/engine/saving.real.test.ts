/*
 * Runs saves, creations and refusals of a drive against a test server, and checks what is in the
 * bucket afterwards. Many tests follow one pattern: put an object, read its ETag through the
 * drive, change something behind the drive's back or set a fault, then save with the old ETag.
 * Faults tied to an operation and a key hit a chosen moment, such as the one between the drive's
 * look at a file and its upload. Where a test takes an endpoint from places, it runs once for each
 * of them.
 */
import { existsSync, mkdirSync, readFileSync, renameSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { GetObjectTaggingCommand, ListMultipartUploadsCommand } from '@aws-sdk/client-s3';
import { expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { testBucket } from '../../testing/testBucket.ts';
import { TestDrives } from '../testDrives.ts';

const aws = await startAwsForTests({ bucket: { Bucket: 'photos' } });
const { head, objects, places, put, remove } = testBucket(aws);
/**
 * Fits a name like “list (conflict 2027-01-01 0905).md”. A copy whose name has anything more in it
 * does not match.
 */
const copy = expect.stringMatching(/^list \(conflict \d{4}-\d\d-\d\d \d{4}\)\.md$/);

test.for(places)('a save at %s keeps all but the content', async ([, endpoint]) => {
  using drives = new TestDrives(aws.credentials, endpoint);
  // The checksum in the metadata belongs to the old bytes. The other values have to outlive the
  // save, but this one would be wrong for the new content.
  await put('list.md', 'first', {
    ContentType: 'text/x-notes',
    Metadata: { topic: 'food', 'content-md5': 'of-the-old-bytes' },
    Tagging: 'for=me',
  });
  const { etag } = await drives.engine.stat('drive', 'f:list.md');
  const { item, conflictCopy } = await drives.save('f:list.md', 'second', etag);
  expect([item.size, conflictCopy]).toEqual([6, undefined]);
  expect(await objects()).toEqual({ 'list.md': 'second' });
  const { Metadata, ContentType, ETag } = await head('list.md');
  // The ETag handed back must be the one on S3, since the next save is based on it.
  expect([ContentType, ETag, Metadata?.topic]).toEqual(['text/x-notes', item.etag, 'food']);
  expect(Metadata?.['content-md5']).not.toBe('of-the-old-bytes');
  // A head request does not return the tags themselves, so they are asked for separately.
  const tagged = await aws.client().send(new GetObjectTaggingCommand({ Bucket: 'photos', Key: 'list.md' }));
  expect(tagged.TagSet).toEqual([{ Key: 'for', Value: 'me' }]);
});

test.for(places)(
  'what others have saved at %s stays, with the new content beside it',
  async ([, endpoint]) => {
    using drives = new TestDrives(aws.credentials, endpoint);
    const notices: unknown[] = [];
    drives.engine.onChange((_, { containers, origin }) => notices.push([containers, origin]));
    await put('list.md', 'first');
    const { etag } = await drives.engine.stat('drive', 'f:list.md');
    // Written directly to the bucket, so the ETag read above is now out of date.
    await put('list.md', 'theirs');
    const saved = await drives.save('f:list.md', 'mine', etag);
    // The sizes tell the contents apart: “theirs” has 6 bytes and keeps the name, “mine” has 4 and
    // is the copy.
    expect(saved).toMatchObject({
      item: { name: 'list.md', size: 6 },
      conflictCopy: { name: copy, size: 4 },
    });
    expect(await objects()).toEqual({ 'list.md': 'theirs', [saved.conflictCopy!.name]: 'mine' });
    expect(notices).toEqual([[['root'], 'local']]);

    // The operating system has not heard of it, and tries again.
    expect(await drives.save('f:list.md', 'mine', etag)).toEqual(saved);
    // Nobody can tell from what it was made.
    const unknown = await drives.save('f:list.md', 'other', null);
    // A null ETag makes whatever is there count as newer. The copy of “mine” holds another
    // content, so it cannot be taken for this save and must not be replaced.
    expect(unknown.conflictCopy?.name).not.toBe(saved.conflictCopy!.name);
    // Three objects and not four: the repeated save of “mine” found its earlier copy and made no
    // second one.
    expect(Object.values(await objects()).sort()).toEqual(['mine', 'other', 'theirs']);
  },
);

test('who cannot tell which content is newer keeps both', async () => {
  using drives = new TestDrives(aws.credentials);
  await put('list.md', 'first');
  const { etag } = await drives.engine.stat('drive', 'f:list.md');
  // The ETag still matches, which would normally let the save replace the file; keepBoth overrules
  // that.
  const order = { id: 'f:list.md', baseEtag: etag, keepBoth: true };
  await drives.engine.write('drive', { ...order, sourcePath: drives.stage('mine') });
  expect(Object.values(await objects()).sort()).toEqual(['first', 'mine']);
});

test.for(places)('a file that was deleted at %s meanwhile is there again', async ([, endpoint]) => {
  using drives = new TestDrives(aws.credentials, endpoint);
  await put('list.md', 'first');
  const { etag } = await drives.engine.stat('drive', 'f:list.md');
  await remove('list.md');
  // With nothing under the name there is nothing to lose, so an outdated ETag does not lead to a
  // copy.
  expect((await drives.save('f:list.md', 'mine', etag)).conflictCopy).toBeUndefined();
  expect(await objects()).toEqual({ 'list.md': 'mine' });
});

test.for(places)('what others save at %s in the last moment is not replaced', async ([, endpoint]) => {
  using drives = new TestDrives(aws.credentials, endpoint);
  await put('list.md', 'first');
  const { etag } = await drives.engine.stat('drive', 'f:list.md');
  const isSave = { operation: 'PutObject', key: 'list.md' };
  // The other content arrives when the upload is already on its way, after the drive has looked
  // and found the expected ETag. Only a condition on the upload itself can notice it.
  aws.fault(isSave, { times: 1, meanwhile: () => put('list.md', 'theirs') });
  const { conflictCopy } = await drives.save('f:list.md', 'mine', etag);
  expect(await objects()).toEqual({ 'list.md': 'theirs', [conflictCopy!.name]: 'mine' });

  aws.fault(
    { operation: 'PutObject', key: 'new.md' },
    { times: 1, meanwhile: () => put('new.md', 'theirs') },
  );
  // Creating has no conflict copy to fall back on, so it fails and leaves the other file alone.
  await expect(drives.create('new.md', 'mine')).rejects.toMatchObject({ code: 'EXISTS' });
  expect(await objects()).toMatchObject({ 'new.md': 'theirs' });
});

test('a server that minds no conditions keeps what others save between two tries', async () => {
  using drives = new TestDrives(aws.credentials, aws.endpoint);
  await put('list.md', 'first');
  const { etag } = await drives.engine.stat('drive', 'f:list.md');
  const isSave = { operation: 'PutObject', key: 'list.md' };
  const meanwhile = () => put('list.md', 'theirs');
  // The upload is turned away three times, and the file of the others appears meanwhile.
  aws.fault(isSave, { times: 3, status: 503, code: 'SlowDown', meanwhile });
  // From here on a repeated upload would replace “theirs” without an error. The drive has to look
  // at the object again before it repeats.
  aws.fault(isSave, { ignoreConditions: true });
  const { conflictCopy } = await drives.save('f:list.md', 'mine', etag);
  expect(await objects()).toEqual({ 'list.md': 'theirs', [conflictCopy!.name]: 'mine' });
});

test.for(places)('a save at %s whose answer is lost is a success', async ([, endpoint]) => {
  using drives = new TestDrives(aws.credentials, endpoint);
  await put('list.md', 'first');
  const { etag } = await drives.engine.stat('drive', 'f:list.md');
  // The upload takes effect, but its reply is cut off, so the drive cannot tell success from
  // failure until it looks at the object.
  for (const key of ['list.md', 'new.md'])
    aws.fault({ operation: 'PutObject', key }, { times: 1, cutReplyAfter: 0 });
  // The object already holds the content of this save, which counts as success although its ETag
  // is no longer the expected one.
  expect((await drives.save('f:list.md', 'mine', etag)).conflictCopy).toBeUndefined();
  await drives.create('new.md', 'mine');
  // The answer to the drive's own component may be lost, too.
  expect((await drives.save('f:list.md', 'mine', etag)).conflictCopy).toBeUndefined();
  expect(await drives.create('new.md', 'mine')).toMatchObject({ name: 'new.md' });
  expect(await objects()).toEqual({ 'list.md': 'mine', 'new.md': 'mine' });
  // The same name with another content is a real clash, unlike the repetition above.
  await expect(drives.create('new.md', 'other')).rejects.toMatchObject({ code: 'EXISTS' });
  // It may be the lock of somebody else.
  await drives.create('lock', '');
  // Empty files are all alike, so an equal content does not show who made the file.
  await expect(drives.create('lock', '')).rejects.toMatchObject({ code: 'EXISTS' });
});

test('a large save goes up in parts, tells how far it is, and leaves none behind', async () => {
  using drives = new TestDrives(aws.credentials);
  // 11 MiB, enough for the upload to be split into parts.
  const large = 'x'.repeat(11 * 1024 ** 2);
  const told: number[] = [];
  const order = { id: 'f:film', sourcePath: drives.stage(large) };
  const { item } = await drives.engine.write('drive', {
    ...order,
    onProgress: (uploaded) => told.push(uploaded),
  });
  expect([item.size, told.at(-1)]).toEqual([large.length, large.length]);
  // The upload now fails at its last step, when the parts are already on S3. S3 keeps such parts
  // until the upload is aborted, so the drive has to do that.
  aws.fault('CompleteMultipartUpload', { status: 403, code: 'AccessDenied' });
  // One more byte makes the content differ from the object there; otherwise the save would succeed
  // without an upload.
  await expect(drives.save('f:film', `${large}y`, item.etag)).rejects.toMatchObject({
    code: 'ACCESS_DENIED',
  });
  const { Uploads } = await aws.client().send(new ListMultipartUploadsCommand({ Bucket: 'photos' }));
  // The list is absent from the answer when no upload is open.
  expect(Uploads ?? []).toEqual([]);
});

test('tags that cannot be read for a moment stay; without the right to read them, the user hears of it', async () => {
  using drives = new TestDrives(aws.credentials);
  const tags = async () =>
    (await aws.client().send(new GetObjectTaggingCommand({ Bucket: 'photos', Key: 'list.md' }))).TagSet;
  await put('list.md', 'first', { Tagging: 'for=me' });
  const { etag } = await drives.engine.stat('drive', 'f:list.md');
  // A passing fault: after four refusals the tags can be read again, and the save must have waited
  // for that instead of dropping them.
  const end = aws.fault('GetObjectTagging', { status: 503, code: 'SlowDown', times: 4 });
  const { item } = await drives.save('f:list.md', 'second', etag);
  expect(await tags()).toHaveLength(1);
  end();
  // This refusal has no end. The save goes through all the same, but the tags are lost and an
  // issue tells of it.
  aws.fault('GetObjectTagging', { status: 403, code: 'AccessDenied' });
  await drives.save('f:list.md', 'third', item.etag);
  expect(await tags()).toEqual([]);
  expect(drives.engine.counters('drive').issues).toMatchObject([
    { action: 'Save', name: 'list.md', message: expect.stringContaining('without its tags') },
  ]);
});

test('folders and files are made under names that every computer of this kind can have', async () => {
  // The platform is set by hand, so the rules of Windows for names hold wherever the test runs.
  using drives = new TestDrives(aws.credentials, undefined, { platform: 'win32' });
  const { engine } = drives;
  const folder = { parentId: 'root', name: 'docs', kind: 'folder' } as const;
  expect(await engine.create('drive', folder)).toMatchObject({ id: 'd:docs/' });
  // Making the same folder again gives the same item and no error.
  expect(await engine.create('drive', folder)).toMatchObject({ id: 'd:docs/' });
  await drives.create('a.txt', 'a', 'd:docs/');
  // “con” is a device name on Windows and cannot be a file there.
  await expect(drives.create('con', 'a')).rejects.toMatchObject({ code: 'INVALID_NAME' });
  await expect(drives.create('~$a.docx', 'a')).rejects.toMatchObject({ code: 'LOCAL_ONLY' });
  // The folder is an empty object whose key ends with a slash. The two refused names have left
  // nothing behind.
  expect(await objects()).toEqual({ 'docs/': '', 'docs/a.txt': 'a' });
  expect((await head('docs/a.txt')).ContentType).toBe('text/plain');
});

test('a drive or a profile that is read-only changes nothing', async () => {
  using drives = new TestDrives(aws.credentials);
  const { engine } = drives;
  await put('a', 'x');
  // Kept as functions, so that the same four changes can be started anew under each kind of
  // protection.
  const changes = [
    () => drives.save('f:a', 'y'),
    () => drives.create('b', 'y'),
    () => engine.delete('drive', { id: 'f:a' }),
    () => engine.move('drive', { id: 'f:a', parentId: 'root', name: 'b' }),
  ];
  engine.openDrive({ ...drives.config, readOnly: true });
  for (const change of changes)
    await expect(change()).rejects.toMatchObject({ code: 'READ_ONLY', message: /^This drive is read-only/ });
  // The drive is made writable again first, so that the next refusals can come only from the
  // profile.
  engine.openDrive(drives.config);
  drives.workbench.profiles.setReadOnly('work', true);
  for (const change of changes) await expect(change()).rejects.toMatchObject({ code: 'READ_ONLY' });
  expect(await objects()).toEqual({ a: 'x' });
});

test('only files of the drive go up, whatever is put in their place', async () => {
  using drives = new TestDrives(aws.credentials);
  const secret = join(drives.home, 'secret');
  writeFileSync(secret, 'secret');
  const own = drives.stage('own');
  const link = join(dirname(own), 'link');
  symlinkSync(secret, link);
  mkdirSync(join(dirname(own), 'folder'));
  // In turn: a file outside the staging folder, a link to it, the staging folder itself, a folder
  // inside it, a relative path, and a path that climbs out with “..”.
  const refused = [
    secret,
    link,
    dirname(own),
    join(dirname(own), 'folder'),
    'relative',
    join(dirname(own), '../../../../secret'),
  ];
  for (const sourcePath of refused)
    await expect(drives.engine.write('drive', { id: 'f:a', sourcePath })).rejects.toMatchObject({
      code: 'BAD_REQUEST',
    });

  // After the check: the upload has to wait for its turn.
  const swap = () => {
    rmSync(own);
    symlinkSync(secret, own);
  };
  // The drive asks for the head of “a” after it has checked the source and before it sends it. The
  // swap in between shows whether the check still holds at the upload.
  aws.fault({ operation: 'HeadObject', key: 'a' }, { times: 1, meanwhile: swap });
  await expect(drives.engine.write('drive', { id: 'f:a', sourcePath: own })).rejects.toThrow(
    'it will be retried',
  );
  expect(await objects()).toEqual({});

  // Now the folder itself is a link to the home folder, so the path looks like one in staging but
  // leads to the secret file.
  const staging = dirname(own);
  renameSync(staging, `${staging}-aside`);
  symlinkSync(drives.home, staging);
  await expect(
    drives.engine.write('drive', { id: 'f:a', sourcePath: join(staging, 'secret') }),
  ).rejects.toThrow("Uploads are only read from the drive's own folders.");
  // The refusals have not touched the secret file. The path of the link now leads into the home
  // folder, where nothing has that name.
  expect([readFileSync(secret, 'utf8'), existsSync(link)]).toEqual(['secret', false]);
});
