/*
 * Runs the object mover against a local S3 server and checks three things: the steps it notes, the
 * reason it gives for stopping, and what is left in the bucket. Faults make the server refuse
 * requests, cut its replies, overlook conditions, or write an object while a request is under way,
 * which stands for other writers and lost connections. The helper that moves an object turns
 * success and failure alike into plain values, and a step noted by one move is often handed to the
 * next as its prior step, the way a resumed run would do it.
 */
import {
  DeleteObjectCommand,
  GetObjectAclCommand,
  GetObjectAnnotationCommand,
  GetObjectCommand,
  GetObjectTaggingCommand,
  HeadObjectCommand,
  ListMultipartUploadsCommand,
  ListObjectsV2Command,
  ListObjectVersionsCommand,
  PutBucketVersioningCommand,
  PutObjectAnnotationCommand,
  PutObjectCommand,
  type PutObjectCommandInput,
  RestoreObjectCommand,
} from '@aws-sdk/client-s3';
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import type { AwsRequest, Match } from '../../../../../test/aws/index.ts';
import { startBenchServer } from '../../../../../test/bench/s3Server.ts';
import { startAwsForTests } from '../../../../../test/support/awsForTests.ts';
import { lastingClient } from '../../../connections/index.ts';
import { oddNames } from '../../../testing/testNames.ts';
import { TestSession } from '../../../testing/testSession.ts';
import { createObjectMover, type MovedFolder } from './moveObject.ts';
import type { MoveStep } from './moveStep.ts';

const MiB = 1024 ** 2;
/**
 * ObjectWriter keeps ACLs in use. Under the S3 default, where the bucket owner owns everything,
 * the public-read objects below would be refused.
 */
const aws = await startAwsForTests({ bucket: { Bucket: 'photos', ObjectOwnership: 'ObjectWriter' } });
let session: TestSession;
beforeEach(() => {
  session = new TestSession(aws.credentials);
});
afterEach(() => session[Symbol.dispose]());

const put = (Key: string, Body: string | Buffer, more: Partial<PutObjectCommandInput> = {}) =>
  aws.client().send(new PutObjectCommand({ Bucket: 'photos', Key, Body, ...more }));
const remove = (Key: string) => aws.client().send(new DeleteObjectCommand({ Bucket: 'photos', Key }));
const read = async (Key: string) => {
  const { Body } = await aws.client().send(new GetObjectCommand({ Bucket: 'photos', Key }));
  return await Body!.transformToString();
};
const keys = async () => {
  const { Contents = [] } = await aws.client().send(new ListObjectsV2Command({ Bucket: 'photos' }));
  return Contents.map(({ Key = '' }) => Key);
};
/** What is in the bucket, by key. */
const contents = async () =>
  Object.fromEntries(await Promise.all((await keys()).map(async (key) => [key, await read(key)])));

interface Asked extends Partial<MovedFolder> {
  key?: string | undefined;
  prior?: MoveStep | undefined;
}
/** Moves an object of `old/` to `new/`. Answers the steps that were noted, and why it stays. */
async function move({ key = 'old/a', prior, ...more }: Asked = {}) {
  // Steps are collected outside the mover, so those noted before a failure are still there to
  // compare.
  const steps: MoveStep[] = [];
  const mover = createObjectMover({
    client: session.clients.getClient(),
    bucketName: 'photos',
    sourcePrefix: 'old/',
    destinationPrefix: 'new/',
    ...more,
  });
  // A failure is turned into text and not thrown, so a test can check steps and reason together.
  // The mover's own errors carry code; errors of the SDK may have Code or just a name, hence the
  // order of the fallbacks.
  const reason = await mover(key, prior, (step) => steps.push(step)).then(
    () => 'moved',
    ({ code, Code, name, message }) => `${code ?? Code ?? name}: ${message}`,
  );
  return { steps, states: steps.map(({ s }) => s).join(' '), reason };
}
const moved = { states: 'copying verified deleted', reason: 'moved' };

/**
 * One value for each kind of detail that a copy could lose. They are written in the form that
 * detailsOf answers, so that both can be compared with toEqual.
 */
const all = { ContentType: 'text/x', Metadata: { by: 'Ada' }, Tagging: 'a=1', ACL: 'public-read' } as const;
/** What an object has beside its content. */
const detailsOf = async (Key: string) => {
  const object = { Bucket: 'photos', Key };
  const { ContentType, Metadata } = await aws.client().send(new HeadObjectCommand(object));
  const { TagSet = [] } = await aws.client().send(new GetObjectTaggingCommand(object));
  const { Grants = [] } = await aws.client().send(new GetObjectAclCommand(object));
  const Tagging = TagSet.map((tag) => `${tag.Key}=${tag.Value}`).join('&');
  // A public-read ACL shows up as a grant to the group whose URI ends in AllUsers; the owner's own
  // grant has no such URI.
  const isPublic = Grants.some(({ Grantee }) => Grantee?.URI?.endsWith('AllUsers'));
  return { ContentType, Metadata, Tagging, ACL: isPublic ? 'public-read' : 'private' };
};

// With an endpoint of its own, a client counts as talking to a compatible server, and the looks
// leave ChecksumMode out. The proof of a copy is then its ETag and no longer a checksum, which is
// the third column.
describe.each([
  ['AWS', undefined, 'checksum'],
  ['a compatible server', () => aws.endpoint, 'etag'],
])('at %s', (_, endpoint, evidence) => {
  beforeEach(() => session.signIn(aws.credentials, endpoint?.()));

  test('an object moves with all that it has', async () => {
    const { ETag } = await put('old/a', 'text', all);
    // The size z is 4 for the four bytes of "text". Source and copy share one ETag here because
    // both are written whole and without KMS, so e and d are equal.
    const verified = { k: 'old/a', e: ETag, z: 4, d: ETag, v: evidence };
    expect((await move()).steps).toEqual([
      { k: 'old/a', s: 'copying', e: ETag, z: 4 },
      { ...verified, s: 'verified' },
      { ...verified, s: 'deleted' },
    ]);
    expect(await contents()).toEqual({ 'new/a': 'text' });
    expect(await detailsOf('new/a')).toEqual(all);
  });

  test('lost answers are settled by looking', async () => {
    await put('old/a', 'text');
    // The server does its work but the reply is cut at its first byte, so the mover cannot know
    // whether the copy or the deletion took place. A blind retry would meet the result of its own
    // first try.
    aws.fault('CopyObject', { cutReplyAfter: 0, times: 1 });
    aws.fault('DeleteObject', { cutReplyAfter: 0, times: 1 });
    expect(await move()).toMatchObject(moved);
    expect(await contents()).toEqual({ 'new/a': 'text' });
  });

  test('what others write is neither replaced nor deleted', async () => {
    await put('old/a', 'text');
    // The write lands while the ACL is read, after the first look at the original and before the
    // copy. The copy is bound to the object as it was seen, so it is refused, and the failed step
    // records that nothing was made.
    aws.fault('GetObjectAcl', { times: 1, meanwhile: () => put('old/a', 'newer text') });
    expect(await move()).toEqual({
      steps: [expect.objectContaining({ s: 'copying' }), { k: 'old/a', s: 'failed' }],
      states: 'copying failed',
      reason: 'SourceChanged: The source changed before it could be copied; it was kept.',
    });
    // This time the destination was empty when it was looked at and is filled during the copy
    // request, so only the condition on the copy itself can protect the new object.
    aws.fault('CopyObject', { times: 1, meanwhile: () => put('new/a', 'precious') });
    expect(await move()).toMatchObject({
      states: 'copying failed',
      reason: expect.stringContaining('DestinationExists: A different object now exists'),
    });
    expect(await contents()).toEqual({ 'old/a': 'newer text', 'new/a': 'precious' });
    await remove('new/a');
    // The copy is already proven when the original changes, so the steps end at verified. The
    // deletion holds only for the object that was copied, and both the newest text and the copy of
    // the newer one remain.
    aws.fault('DeleteObject', { times: 1, meanwhile: () => put('old/a', 'newest text') });
    expect(await move()).toMatchObject({
      states: 'copying verified',
      reason: expect.stringContaining('SourceChanged: The source changed after it was copied'),
    });
    expect(await contents()).toEqual({ 'old/a': 'newest text', 'new/a': 'newer text' });
  });

  test('an identical object is taken for the copy only if nothing of the original would be lost', async () => {
    // The twin is there before the move starts, so no copying step is noted, and a: true records
    // that the copy was not made by this move.
    await put('old/a', 'text', all);
    await put('new/a', 'text', all);
    expect(await move()).toMatchObject({
      reason: 'moved',
      steps: [
        { s: 'verified', a: true },
        { s: 'deleted', a: true },
      ],
    });
    expect(aws.requests('CopyObject')).toEqual([]);

    await put('new/a', 'text');
    // In each turn the original has just one detail that the plain twin lacks. Content and size
    // agree, so a refusal can only come from that one detail.
    for (const lost of ['Metadata', 'Tagging', 'ACL'] as const) {
      await put('old/a', 'text', { [lost]: all[lost] });
      expect(await move(), lost).toMatchObject({
        steps: [],
        reason: expect.stringContaining('DestinationExists: An object with the same content already exists'),
      });
    }
    await put('old/a', 'TEXT');
    expect(await move()).toMatchObject({
      steps: [],
      reason: expect.stringContaining('DestinationExists: A different object already exists'),
    });
    expect(await contents()).toEqual({ 'old/a': 'TEXT', 'new/a': 'text' });

    // A folder's marker is an exception: its metadata differs from that of the marker at the
    // destination, and it is still taken as moved.
    await put('old/', '', { Metadata: { by: 'a program' } });
    await put('new/', '');
    expect(await move({ key: 'old/' })).toMatchObject({ states: 'verified deleted', reason: 'moved' });
  });

  test('any name stays as it is', async () => {
    // Leaves room for the prefix: at most 999 bytes and the 4 of old/ or new/ stay below the 1,024
    // that S3 allows for a key.
    const names = oddNames.filter((name) => Buffer.byteLength(name) < 1000);
    await Promise.all(names.map((name) => put(`old/${name}`, name)));
    for (const name of names) expect(await move({ key: `old/${name}` }), name).toMatchObject(moved);
    // Each body is the object's own name, so a name that was encoded wrongly or mixed up with
    // another would show as a wrong text. The count then proves that no original or stray key is
    // left.
    expect(await Promise.all(names.map((name) => read(`new/${name}`)))).toEqual(names);
    expect(await keys()).toHaveLength(names.length);
  });

  describe('after an earlier run', () => {
    const detailsDiffer =
      'DetailsDiffer: The copy no longer has the same metadata, tags or access rights as the source; both objects were kept for review.';
    /** Moves the object until its deletion is refused. Answers the steps that a run may have ended at. */
    const begin = async () => {
      // Refusing the deletion stops the move at its last safe point: the copy is made and
      // verified, the original still there. The copying step is rebuilt by hand, since a run
      // stopped earlier would have ended with that one.
      const { ETag } = await put('old/a', 'text', all);
      const end = aws.fault('DeleteObject', { status: 403, code: 'AccessDenied', message: 'No' });
      const { steps, reason } = await move();
      end();
      expect(reason).toBe('AccessDenied: No');
      aws.reset();
      const verified = steps.at(-1)!;
      return { verified, copying: { k: 'old/a', s: 'copying', e: ETag, z: 4 } as const };
    };

    // Each row gives what happens between the runs, then the expected states, reason and contents.
    // The prior step is verified, so the mover first tries just to delete. It goes through the
    // whole move again only when the copy is gone; any change to either object while both exist
    // leaves the states empty.
    test.each<[string, () => unknown, string, string, object]>([
      ['only deletes what was verified', () => {}, 'deleted', 'moved', { 'new/a': 'text' }],
      [
        'counts what is gone as moved',
        async () => [await remove('old/a'), await put('new/a', 'edited')],
        'deleted',
        'moved',
        { 'new/a': 'edited' },
      ],
      [
        'begins anew when the copy is gone',
        () => remove('new/a'),
        moved.states,
        'moved',
        { 'new/a': 'text' },
      ],
      [
        'keeps both when the copy was changed',
        () => put('new/a', 'edited'),
        '',
        'CopyChanged: The copy at the destination has been changed since it was made; both objects were kept for review.',
        { 'old/a': 'text', 'new/a': 'edited' },
      ],
      [
        'keeps both when the original was changed',
        () => put('old/a', 'edited'),
        '',
        'SourceChanged: The source changed after it was copied; both objects were kept for review.',
        { 'old/a': 'edited', 'new/a': 'text' },
      ],
      [
        'keeps both when only the metadata of the original was changed',
        () => put('old/a', 'text', { ...all, Metadata: { by: 'Bob' } }),
        '',
        detailsDiffer,
        { 'old/a': 'text', 'new/a': 'text' },
      ],
      [
        'keeps both when only the tags of the original were changed',
        () => put('old/a', 'text', { ...all, Tagging: 'a=2' }),
        '',
        detailsDiffer,
        { 'old/a': 'text', 'new/a': 'text' },
      ],
    ])('it %s', async (_, change, states, reason, left) => {
      const { verified: prior } = await begin();
      await change();
      expect(await move({ prior })).toMatchObject({ states, reason });
      expect(await contents()).toEqual(left);
    });

    // Here the prior step is only copying, so the run cannot know whether its copy was made. If
    // something is at the destination, it must prove to be that copy, in content and in details;
    // if nothing is there, the object is copied as it is now. The changed bodies keep the same
    // details, so that the content alone decides.
    test.each<[string, () => unknown, string, string, object]>([
      ['finds the copy that was made', () => {}, 'verified deleted', 'moved', { 'new/a': 'text' }],
      [
        'copies anew what has changed',
        async () => [await remove('new/a'), await put('old/a', 'edited')],
        moved.states,
        'moved',
        { 'new/a': 'edited' },
      ],
      [
        'leaves what somebody else has put there',
        () => put('new/a', 'TEXT', all),
        '',
        'DestinationExists: A different object now exists',
        { 'old/a': 'text', 'new/a': 'TEXT' },
      ],
      [
        'keeps the original if it was changed since the copy',
        () => put('old/a', 'edited', all),
        '',
        'SourceChanged: The source changed while it was being copied',
        { 'old/a': 'edited', 'new/a': 'text' },
      ],
      [
        'keeps the original if its tags were changed since the copy',
        () => put('old/a', 'text', { ...all, Tagging: 'a=2' }),
        '',
        detailsDiffer,
        { 'old/a': 'text', 'new/a': 'text' },
      ],
    ])('a copy that was begun: it %s', async (_, change, states, reason, left) => {
      const { copying: prior } = await begin();
      await change();
      expect(await move({ prior })).toMatchObject({ states, reason: expect.stringContaining(reason) });
      expect(await contents()).toEqual(left);
    });
  });
});

// In the first row the new key old/a lies in the folder being moved. In the second, 510 letters of
// two bytes and old/ make exactly 1,024 bytes, which S3 accepts, while newer/ brings the key to
// 1,026.
test.each([
  ['old/old/a', '', 'NestedDestination: The destination old/a is inside the folder being moved'],
  [`old/${'é'.repeat(510)}`, 'newer/', 'KeyTooLong: The destination key would exceed 1,024 bytes.'],
])('%s has no place in “%s”, and needs none once it is gone', async (key, destinationPrefix, reason) => {
  await put(key, 'text');
  expect(await move({ key, destinationPrefix })).toMatchObject({
    steps: [],
    reason: expect.stringContaining(reason),
  });
  // Once the original is gone the obstacle no longer matters: the mover looks for the object
  // before it throws, and notes done when there is none. A repeated run can therefore finish.
  await remove(key);
  expect(await move({ key, destinationPrefix })).toMatchObject({ reason: 'moved', states: 'done' });
  expect(await keys()).toEqual([]);
});

// The marker's new key would be empty, so done is noted without a request and the marker stays
// where it is. For old/gone the first look finds nothing, which also counts as done.
test('the marker of a folder that goes to the root needs no move, nor does what is gone', async () => {
  await put('old/', '');
  for (const key of ['old/', 'old/gone'])
    expect(await move({ key, destinationPrefix: '' }), key).toMatchObject({
      reason: 'moved',
      states: 'done',
    });
  expect(await keys()).toEqual(['old/']);
});

test('an archived object stays until it is restored', async () => {
  await put('old/a', 'text', { StorageClass: 'GLACIER' });
  const reason = 'ArchivedObject: Archived in GLACIER; restore it before moving.';
  expect(await move()).toMatchObject({ reason, steps: [] });
  const RestoreRequest = { Days: 1 };
  await aws.client().send(new RestoreObjectCommand({ Bucket: 'photos', Key: 'old/a', RestoreRequest }));
  // The storage class is still GLACIER after the restore, so the class alone must not decide
  // whether an object can be copied. The copy gets that class too.
  expect(await move()).toMatchObject(moved);
  const copy = await aws.client().send(new HeadObjectCommand({ Bucket: 'photos', Key: 'new/a' }));
  expect(copy.StorageClass).toBe('GLACIER');
});

test('no older version is lost while the bucket keeps no new ones', async () => {
  const keepVersions = (Status: 'Enabled' | 'Suspended') =>
    aws
      .client()
      .send(new PutBucketVersioningCommand({ Bucket: 'photos', VersioningConfiguration: { Status } }));
  // Written before versioning is on, these two become null versions. The later puts get versions
  // of their own, and the removal of new/b only hides its old text behind a delete marker.
  for (const key of ['old/a', 'new/b']) await put(key, 'oldest text');
  await keepVersions('Enabled');
  for (const key of ['old/a', 'old/b', 'old/c']) await put(key, 'text');
  await remove('new/b');
  await keepVersions('Suspended');
  // In a suspended bucket, deleting old/a would put a null delete marker in place of its oldest
  // text, and copying to new/b would write a new null version over the one hidden there. Both
  // moves stop before a step is noted.
  for (const key of ['old/a', 'old/b'])
    expect(await move({ key })).toMatchObject({
      steps: [],
      reason: expect.stringContaining('VersioningSuspended'),
    });
  // Neither old/c nor new/c has a null version that could be replaced, so this move may go ahead.
  expect(await move({ key: 'old/c' })).toMatchObject(moved);
  const { Versions = [] } = await aws.client().send(new ListObjectVersionsCommand({ Bucket: 'photos' }));
  // "oldest text" has 11 bytes and "text" has 4, so the size picks out the two old versions that
  // must survive.
  expect(Versions.filter(({ Size }) => Size === 11)).toHaveLength(2);
});

test('a server that overlooks conditions replaces and deletes nothing that comes after a lost answer', async () => {
  session.signIn(aws.credentials, aws.endpoint);
  await put('old/a', 'text');
  // Infinity stands for an operation that has not been sent yet, so no request counts as coming
  // after it.
  const startOf = (operation: string) => aws.requests(operation)[0]?.startedAt ?? Number.POSITIVE_INFINITY;
  const writeAfter = (operation: string, key: string) => {
    aws.fault(operation, { cutReplyAfter: 0, times: 1 });
    const meanwhile = () => put(key, 'precious');
    // Matches whatever request follows the one whose answer was lost, be it a look or a retry. The
    // foreign write thus lands at the first moment after the lost answer, and a retry sent then
    // would not be held back by its condition.
    const isNext = (request: AwsRequest) => request.startedAt > startOf(operation);
    return aws.fault(isNext, { times: 1, meanwhile, ignoreConditions: true });
  };
  const end = writeAfter('CopyObject', 'new/a');
  expect(await move()).toMatchObject({ reason: expect.stringContaining('DestinationExists') });
  expect(await contents()).toEqual({ 'old/a': 'text', 'new/a': 'precious' });
  end();
  await remove('new/a');
  writeAfter('DeleteObject', 'old/a');
  expect(await move()).toMatchObject({ reason: expect.stringContaining('SourceChanged') });
  expect(await contents()).toEqual({ 'old/a': 'precious', 'new/a': 'text' });
});

test('what is written while a move that goes on looks at its copy stays, also where conditions are overlooked', async () => {
  session.signIn(aws.credentials, aws.endpoint);
  await put('old/a', 'text');
  aws.fault('DeleteObject', { times: 1, status: 403, code: 'AccessDenied' });
  const { steps } = await move();
  // The tags of the copy are read while a resumed run compares it with the original. Writing to
  // the original at that moment makes any earlier look at it out of date. As the deletion
  // overlooks its condition, only a look at the original after this comparison can save the new
  // text.
  const ofCopy = { operation: 'GetObjectTagging', key: 'new/a' };
  aws.fault(ofCopy, { times: 1, meanwhile: () => put('old/a', 'precious') });
  aws.fault('DeleteObject', { ignoreConditions: true });
  expect(await move({ prior: steps.at(-1) })).toMatchObject({
    reason: expect.stringContaining('SourceChanged'),
  });
  expect(await contents()).toEqual({ 'old/a': 'precious', 'new/a': 'text' });
});

test('what changes right before a server copies it, whatever the condition, is moved by the next try', async () => {
  session.signIn(aws.credentials, aws.endpoint);
  await put('old/a', 'text');
  // The server copies "edited" although the move had seen "text". The copy fails the comparison
  // with what was seen, and as the original has changed too, the reason is SourceChanged and not a
  // faulty copy.
  aws.fault('CopyObject', { times: 1, meanwhile: () => put('old/a', 'edited'), ignoreConditions: true });
  const { steps, reason } = await move();
  expect(reason).toContain('SourceChanged: The source changed while it was being copied');
  // Now the begun copy and the original both hold "edited", so the second run accepts the copy and
  // deletes the original.
  expect(await move({ prior: steps.at(-1) })).toMatchObject({ reason: 'moved' });
  expect(await contents()).toEqual({ 'new/a': 'edited' });
});

test('a server that keeps objects as files does not lose one whose folder gets another case', async () => {
  // The middleware sends every request of this client to old/a, so a look at OLD/a finds the
  // original itself. Taken for an identical copy, it would lead to the deletion of the only object
  // there is.
  await using server = await startBenchServer({ buckets: { photos: { 'old/a': 'text' } } });
  const client = server.client();
  // A server that keeps objects as files finds the object under both names.
  client.middlewareStack.add(
    (next) => (args) => next({ ...args, input: { ...args.input, Key: 'old/a' } as typeof args.input }),
    { step: 'initialize' },
  );
  const reason = expect.stringContaining('The server takes the new name for that of the same object');
  expect(await move({ client, destinationPrefix: 'OLD/' })).toMatchObject({ steps: [], reason });
});

test('without a checksum or ETag to compare, only a copy that was begun is taken for one', async () => {
  session.signIn(aws.credentials, aws.endpoint);
  // Under KMS an ETag is no digest of the content, and a compatible server is not asked for
  // checksums. Only the size is left to compare, which is too little to accept an object that this
  // move did not begin.
  const encrypted = { ...all, ServerSideEncryption: 'aws:kms' } as const;
  const { ETag: e } = await put('old/a', 'text', encrypted);
  await put('new/a', 'text', encrypted);
  expect(await move()).toMatchObject({ steps: [], reason: expect.stringContaining('A different object') });
  // With a copying step as prior, equal size is enough, but the details must still agree: Bob's
  // metadata is refused, and the same object with the right metadata is accepted with size as its
  // evidence.
  const prior = { k: 'old/a', s: 'copying', e, z: 4 } as const;
  await put('new/a', 'text', { ...encrypted, Metadata: { by: 'Bob' } });
  expect(await move({ prior })).toMatchObject({
    steps: [],
    reason: expect.stringContaining('DetailsDiffer'),
  });
  await put('new/a', 'text', encrypted);
  expect(await move({ prior })).toMatchObject({ reason: 'moved', steps: [{ v: 'size' }, { v: 'size' }] });
});

test('a copy of an earlier run that arrives late is not taken for one of what the original has become', async () => {
  session.signIn(aws.credentials, aws.endpoint);
  const encrypted = { ServerSideEncryption: 'aws:kms' } as const;
  const { ETag: e } = await put('old/a', 'text', encrypted);
  // Both texts have four bytes and KMS leaves no ETag to compare, so by size alone the late copy
  // of "text" would pass for one of "edit", and the deletion would lose the edit.
  await put('old/a', 'edit', encrypted);
  aws.fault('CopyObject', { times: 1, meanwhile: () => put('new/a', 'text', encrypted) });
  const { steps } = await move({ prior: { k: 'old/a', s: 'copying', e, z: 4 } });
  expect(await move({ prior: steps.at(-1) })).toMatchObject({
    steps: [],
    reason: expect.stringContaining('SourceChanged'),
  });
  expect(await contents()).toEqual({ 'old/a': 'edit', 'new/a': 'text' });
});

test('an object takes seven requests, and its bucket is asked only once for its settings', async () => {
  await using server = await startBenchServer({ buckets: { photos: { 'old/a': 'text', 'old/b': 'text' } } });
  for (const key of ['old/a', 'old/b']) await put(key, 'text');
  const run = async (requests: () => AwsRequest[]) => {
    const client = session.clients.getClient();
    const folder = { client, bucketName: 'photos', sourcePrefix: 'old/', destinationPrefix: 'new/' };
    const mover = createObjectMover(folder);
    await mover('old/a', undefined, () => {});
    // Only the second object is counted. The first move of a mover also asks for the bucket's
    // settings, which are then kept for the rest of its run.
    const before = requests().length;
    await mover('old/b', undefined, () => {});
    return requests()
      .slice(before)
      .map(({ operation, key }) => `${operation} ${key}`)
      .sort();
  };
  // Three looks come before the copy (both heads and the ACL) and two heads after it, then the
  // deletion. The list is sorted because looks run side by side and arrive in no fixed order.
  const sent = [
    'CopyObject new/b',
    'DeleteObject old/b',
    'GetObjectAcl old/b',
    'HeadObject new/b',
    'HeadObject new/b',
    'HeadObject old/b',
    'HeadObject old/b',
  ];
  expect(await run(() => aws.requests())).toEqual(sent);
  session.signIn(server.credentials, server.endpoint);
  expect(await run(() => server.requests())).toEqual(sent);
});

describe('in parts', () => {
  const content = Buffer.alloc(6 * MiB, 'corvane');
  // An object as large as singleCopyLimit already goes in parts. S3 wants at least 5 MiB in each
  // part but the last, so 6 MiB make two parts, which the ending -2 of the copy's ETag shows.
  const limits = { singleCopyLimit: 6 * MiB, smallest: 5 * MiB, mostParts: 10_000 };
  const uploads = async () =>
    (await aws.client().send(new ListMultipartUploadsCommand({ Bucket: 'photos' }))).Uploads ?? [];
  const annotate = () => {
    const annotation = { AnnotationName: 'note', AnnotationPayload: Buffer.from('annotated') };
    return aws
      .client()
      .send(new PutObjectAnnotationCommand({ Bucket: 'photos', Key: 'old/a', ...annotation }));
  };
  const annotationOfCopy = async () => {
    const annotation = { Bucket: 'photos', Key: 'new/a', AnnotationName: 'note' };
    const { AnnotationPayload } = await aws.client().send(new GetObjectAnnotationCommand(annotation));
    return await AnnotationPayload!.transformToString();
  };
  beforeEach(async () => {
    // The ETag of a copy in parts differs from that of an object put whole. The CRC32 gives the
    // two something they can still be compared by.
    await put('old/a', content, { ...all, ChecksumAlgorithm: 'CRC32' });
  });

  test('a large object moves with all that it has, also when the answer to its end is lost', async () => {
    await annotate();
    aws.fault('CompleteMultipartUpload', { cutReplyAfter: 0, times: 1 });
    const { steps, states, reason } = await move({ limits });
    expect({ states, reason }).toEqual({ states: 'copying mpu verified deleted', reason: 'moved' });
    expect(steps.at(-1)).toMatchObject({ v: 'checksum', d: expect.stringContaining('-2') });
    expect(await detailsOf('new/a')).toEqual(all);
    expect(await annotationOfCopy()).toBe('annotated');
    expect(await keys()).toEqual(['new/a']);
  });

  // The states show how far each move came: tags and rights fail before an upload exists, so mpu
  // is missing there, while parts and annotations fail after it was noted. In each case failed is
  // noted because nothing of the copy remains, neither an object nor an open upload.
  test.each<[string, Match, string, string, string]>([
    ['a part fails', 'UploadPartCopy', 'copying mpu failed', 'AccessDenied', '(No)'],
    ['its tags cannot be read', 'GetObjectTagging', 'copying failed', 'IncompleteCopy', 'without its tags'],
    [
      'its rights cannot be given',
      { operation: 'CreateMultipartUpload', headers: { 'x-amz-acl': /./ } },
      'copying failed',
      'AccessDenied',
      'access rights (ACL)',
    ],
    [
      'its annotations cannot be copied',
      'GetObjectAnnotation',
      'copying mpu failed',
      'IncompleteCopy',
      'without its annotations',
    ],
  ])('it stays whole, and alone, when %s', async (_, match, states, code, words) => {
    await annotate();
    aws.fault(match, { status: 403, code: 'AccessDenied', message: 'No' });
    const outcome = await move({ limits });
    expect(outcome).toMatchObject({ states, reason: expect.stringContaining(code) });
    expect(outcome.reason).toContain(words);
    expect([await keys(), await uploads()]).toEqual([['old/a'], []]);
  });

  test('parts that a stopped run has left are deleted, and the object is copied anew', async () => {
    const stop = new AbortController();
    const client = lastingClient(session, { signal: stop.signal, onWaiting() {} });
    // The first part goes through and the run is stopped during the second. Refusing the clean-up
    // as well leaves the upload open, and the last step stays mpu with the id that the next run
    // needs to abort it.
    aws.fault('UploadPartCopy', { after: 1, times: 1, meanwhile: () => stop.abort() });
    aws.fault('AbortMultipartUpload', { status: 403, code: 'AccessDenied', times: 1 });
    const stopped = await move({ client, limits });
    expect(stopped).toMatchObject({ states: 'copying mpu', reason: expect.stringContaining('abort') });
    expect(await uploads()).toHaveLength(1);
    expect(await move({ limits, prior: stopped.steps.at(-1) })).toMatchObject({
      states: 'copying mpu verified deleted',
      reason: 'moved',
    });
    expect([await keys(), await uploads()]).toEqual([['new/a'], []]);
  });

  test('a copy that had just become whole when the run was stopped gets what it still lacks', async () => {
    await annotate();
    const { ETag: e } = await put('new/a', content, all);
    // No upload has this id, as for one that was completed. Aborting it fails as missing, which
    // the mover ignores, and the whole object at the destination is then taken as the begun copy.
    // It was put without annotations, so the resumed run has to add them before it may delete the
    // original.
    const prior = { k: 'old/a', s: 'mpu', e, z: content.length, u: 'completed' } as const;
    expect(await move({ limits, prior })).toMatchObject({ states: 'verified deleted', reason: 'moved' });
    expect(await annotationOfCopy()).toBe('annotated');
  });
});
