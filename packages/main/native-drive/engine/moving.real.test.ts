import { GetObjectTaggingCommand } from '@aws-sdk/client-s3';
import { expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { testBucket } from '../../testing/testBucket.ts';
import { TestDrives } from '../testDrives.ts';

const aws = await startAwsForTests({ bucket: { Bucket: 'photos' } });
const { head, objects, places, put, remove } = testBucket(aws);

test.for(places)('a file at %s gets another name and place, with all that it has', async ([, endpoint]) => {
  using drives = new TestDrives(aws.credentials, endpoint);
  const { engine } = drives;
  await put('a.txt', 'x', { ContentType: 'text/x-notes', Metadata: { topic: 'food' }, Tagging: 'for=me' });
  await put('taken', 'y');
  const { etag: baseEtag } = await engine.stat('drive', 'f:a.txt');
  const before = engine.currentAnchor('drive');
  const order = { id: 'f:a.txt', parentId: 'd:docs/', name: 'b ü.txt', baseEtag };
  const moved = await engine.move('drive', order);
  expect(moved).toMatchObject({ id: 'f:docs/b ü.txt', parentId: 'd:docs/', etag: baseEtag });
  expect(await objects()).toEqual({ 'docs/b ü.txt': 'x', taken: 'y' });
  expect(await head('docs/b ü.txt')).toMatchObject({
    ContentType: 'text/x-notes',
    Metadata: { topic: 'food' },
  });
  const place = { Bucket: 'photos', Key: 'docs/b ü.txt' };
  expect((await aws.client().send(new GetObjectTaggingCommand(place))).TagSet).toHaveLength(1);
  expect(engine.changes('drive', before).changes).toEqual([
    { type: 'update', item: moved },
    { type: 'delete', id: 'f:a.txt' },
  ]);
  await expect(engine.move('drive', order)).rejects.toMatchObject({ code: 'NOT_FOUND' });
  await expect(engine.move('drive', { id: moved.id, parentId: 'root', name: 'taken' })).rejects.toMatchObject(
    {
      code: 'EXISTS',
    },
  );
  expect(await engine.move('drive', { id: moved.id, parentId: 'd:docs/', name: moved.name })).toEqual(moved);
});

test.for(places)(
  'a file that others have changed at %s is neither renamed nor deleted',
  async ([, endpoint]) => {
    using drives = new TestDrives(aws.credentials, endpoint);
    const { engine } = drives;
    await put('a', 'x');
    const { etag: baseEtag } = await engine.stat('drive', 'f:a');
    await put('a', 'theirs');
    const conflict = { code: 'CONFLICT' };
    await expect(engine.delete('drive', { id: 'f:a', baseEtag })).rejects.toMatchObject(conflict);
    const order = { id: 'f:a', parentId: 'root', name: 'b' };
    await expect(engine.move('drive', { ...order, baseEtag })).rejects.toMatchObject(conflict);

    // In the last moment, both are kept.
    aws.fault({ operation: 'DeleteObject', key: 'a' }, { times: 1, meanwhile: () => put('a', 'newest') });
    expect(await engine.move('drive', order)).toMatchObject({ name: 'b' });
    expect(await objects()).toEqual({ a: 'newest', b: 'theirs' });
  },
);

test.for(places)('a rename at %s whose answers are lost is whole', async ([, endpoint]) => {
  using drives = new TestDrives(aws.credentials, endpoint);
  await put('a', 'x');
  for (const match of [{ operation: 'CopyObject' }, { operation: 'DeleteObject' }])
    aws.fault(match, { times: 1, cutReplyAfter: 0 });
  await drives.engine.move('drive', { id: 'f:a', parentId: 'root', name: 'b' });
  expect(await objects()).toEqual({ b: 'x' });
});

test.for(places)('a folder at %s moves whole, or not at all', async ([, endpoint]) => {
  using drives = new TestDrives(aws.credentials, endpoint);
  const { engine } = drives;
  const files = Object.fromEntries(
    Array.from({ length: 20 }, (_, index) => [`in/${index}.txt`, String(index)]),
  );
  for (const [name, text] of Object.entries(files)) await put(`old/${name}`, text);
  const under = (folder: string) =>
    Object.fromEntries(Object.entries(files).map(([name, text]) => [`${folder}/${name}`, text]));
  const order = { id: 'd:old/', parentId: 'root', name: 'new' };
  const inside = { ...order, parentId: 'd:old/in/' };
  await expect(engine.move('drive', inside)).rejects.toThrow("A folder can't be moved into itself.");

  // One cannot be copied, and somebody changes another copy meanwhile.
  const endFault = aws.fault(
    { operation: 'CopyObject', key: 'new/in/9.txt' },
    {
      status: 403,
      code: 'AccessDenied',
      meanwhile: () => put('new/in/0.txt', 'theirs'),
    },
  );
  await expect(engine.move('drive', order)).rejects.toMatchObject({ code: 'ACCESS_DENIED' });
  expect(await objects()).toEqual({ ...under('old'), 'new/in/0.txt': 'theirs' });
  endFault();
  await expect(engine.move('drive', order)).rejects.toMatchObject({ code: 'EXISTS' });
  await remove('new/in/0.txt');

  // Without the right to delete, all stays as it was.
  const endRefusal = aws.fault(
    { operation: 'DeleteObject', key: /^old/ },
    {
      status: 403,
      code: 'AccessDenied',
    },
  );
  await expect(engine.move('drive', order)).rejects.toMatchObject({ code: 'ACCESS_DENIED' });
  expect(await objects()).toEqual(under('old'));
  endRefusal();

  await drives.names('d:old/in/');
  expect(await engine.move('drive', order)).toMatchObject({ id: 'd:new/' });
  expect(await objects()).toEqual(under('new'));
  expect(engine.counters('drive').watchedFolders).toBe(0);
});

test('a folder of which others change a file meanwhile is shown at both places', async () => {
  using drives = new TestDrives(aws.credentials);
  for (const name of ['a', 'b']) await put(`old/${name}`, name);
  aws.fault(
    { operation: 'DeleteObject', key: 'old/a' },
    { times: 1, meanwhile: () => put('old/a', 'newer') },
  );
  const before = drives.engine.currentAnchor('drive');
  await drives.engine.move('drive', { id: 'd:old/', parentId: 'root', name: 'new' });
  expect(await objects()).toEqual({ 'new/a': 'a', 'new/b': 'b', 'old/a': 'newer' });
  const { changes } = drives.engine.changes('drive', before);
  expect(changes.map((change) => 'item' in change && change.item.id)).toEqual(['d:new/', 'd:old/']);
});

test('what is too much for the time that the operating system gives is left to Corvane itself', async () => {
  const limits = { folderObjects: 2, renameBytes: 3 };
  using drives = new TestDrives(aws.credentials, undefined, { limits, platform: 'win32' });
  const { engine } = drives;
  for (const name of ['many/1', 'many/2', 'many/3', 'large/1', 'large/2']) await put(name, 'xx');
  await put('large', 'xxxx');
  const rename = (id: string) => engine.move('drive', { id, parentId: 'root', name: 'new' });
  await expect(rename('d:many/')).rejects.toThrow('This folder has more than 2 objects.');
  await expect(rename('d:large/')).rejects.toMatchObject({
    code: 'FOLDER_TOO_LARGE',
    message: /Explorer gives up/,
  });
  await expect(rename('f:large')).rejects.toMatchObject({ code: 'NOT_SUPPORTED' });
  await expect(engine.delete('drive', { id: 'd:many/', recursive: true })).rejects.toThrow(
    'more than 2 objects',
  );
});

test.for(places)('a folder at %s is deleted only as it was shown', async ([, endpoint]) => {
  using drives = new TestDrives(aws.credentials, endpoint);
  const { engine } = drives;
  const deleteFolder = (recursive = true) => engine.delete('drive', { id: 'd:docs/', recursive });
  for (const name of ['a', 'b', '.DS_Store', 'in/c']) await put(`docs/${name}`, name);
  await put('docs2/a', 'x');
  await drives.names('d:docs/');
  await expect(deleteFolder(false)).rejects.toThrow("The folder isn't empty.");

  await put('docs/new', 'theirs');
  await expect(deleteFolder()).rejects.toThrow('“new” was added on S3 after this folder was last shown.');
  await drives.names('d:docs/');
  await put('docs/a', 'theirs');
  await expect(deleteFolder()).rejects.toThrow('“a” was changed on S3 after this folder was last shown.');
  await drives.names('d:docs/');
  await put('docs/A', 'unseen');
  await expect(deleteFolder()).rejects.toMatchObject({
    code: 'NOT_EMPTY',
    message: /can't show \(e\.g\. “a”/,
  });
  await remove('docs/A');

  const deletion = endpoint ? { operation: 'DeleteObject', key: 'docs/b' } : 'DeleteObjects';
  aws.fault(deletion, { times: 1, meanwhile: () => put('docs/b', 'newest') });
  await expect(deleteFolder()).rejects.toThrow(
    '1 file(s) in this folder changed on S3 while it was being deleted',
  );
  expect(await objects()).toEqual({ 'docs/b': 'newest', 'docs2/a': 'x' });
  await drives.names('d:docs/');
  aws.fault(deletion, { times: 1, cutReplyAfter: 0 });
  await deleteFolder();
  expect(await objects()).toEqual({ 'docs2/a': 'x' });
});

test('a file that is gone already counts as deleted', async () => {
  using drives = new TestDrives(aws.credentials);
  await put('a', 'x');
  await drives.names();
  await remove('a');
  const before = drives.engine.currentAnchor('drive');
  await drives.engine.delete('drive', { id: 'f:a' });
  expect(drives.engine.changes('drive', before).changes).toEqual([{ type: 'delete', id: 'f:a' }]);
});

test('nothing is moved to where a mirror deletes it', async () => {
  using drives = new TestDrives(aws.credentials);
  const place = { endpoint: 'aws', bucketName: 'photos' };
  const mirror = { source: { ...place, prefix: 'from/' }, destination: { ...place, prefix: 'to/' } };
  drives.work.register({ name: 'mirrors', listMirrors: () => [{ name: 'Copies', ...mirror }] });
  await put('a', 'x');
  const order = { id: 'f:a', parentId: 'd:to/', name: 'a' };
  await expect(drives.engine.move('drive', order)).rejects.toMatchObject({
    code: 'CONFLICT',
    message: /“Copies”/,
  });
});
