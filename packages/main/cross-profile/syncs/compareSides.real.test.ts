/*
 * Runs `compareSides` through `withSides` against a test server, with the relationship normalized
 * as for a preview. Most tests put objects into 'photos' and 'backup', call `compare` and look at
 * the plan and its actions. Listings that a real bucket would not give, or only with much work,
 * are answered by hand for a few bucket names. Both buckets are made anew before each test, so no
 * test depends on another.
 */
import { CreateBucketCommand, PutObjectCommand, type PutObjectCommandInput } from '@aws-sdk/client-s3';
import type { CrossProfileSyncInput } from '@corvane/bridge/cross-profile/syncRelationship.ts';
import { beforeEach, expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { putInParts } from '../../../../test/support/putInParts.ts';
import { temporaryFolder } from '../../../../test/support/temporaryFolder.ts';
import { testAccounts } from '../../testing/testAccounts.ts';
import { compareSides, type PlannedAction } from './compareSides.ts';
import { KnownCopies } from './knownCopies.ts';
import { LastInStep } from './lastInStep.ts';
import { normalizePreviewProfile } from './relationshipRules.ts';
import { withSides } from './withSides.ts';

/**
 * A listing written by hand. Keys go into the XML unescaped, so they must not contain markup
 * characters, and they stay in the order given.
 */
const list = (...keys: string[]) => {
  const contents = keys.map((key) => `<Contents><Key>${key}</Key><Size>1</Size></Contents>`);
  return new Response(`<ListBucketResult>${contents.join('')}</ListBucketResult>`);
};
const aws = await startAwsForTests({
  answers: [
    { match: { bucket: 'by-date' }, reply: () => list('b', 'a') },
    {
      match: { bucket: 'large' },
      // The keys run from a1000 to a1299. All have four digits, so the order of numbers is also
      // the order of bytes that the comparison insists on.
      reply: () => list(...Array.from({ length: 300 }, (_, i) => `a${1000 + i}`)),
    },
    {
      match: { bucket: 'cut-short' },
      // Claims that there is more but gives no token to continue with, so the rest can never be
      // fetched.
      reply: () => new Response('<ListBucketResult><IsTruncated>true</IsTruncated></ListBucketResult>'),
    },
  ],
});
beforeEach(async () => {
  await aws.erase();
  for (const Bucket of ['photos', 'backup']) await aws.client().send(new CreateBucketCommand({ Bucket }));
});
const put = (Bucket: string, Key: string, Body = 'x', more: Partial<PutObjectCommandInput> = {}) =>
  aws.client().send(new PutObjectCommand({ Bucket, Key, Body, ...more }));

/**
 * Three account ids with the same credentials. 'server' reaches the storage through an explicit
 * endpoint, so its address looks different from that of the other two.
 */
const { accountClients } = testAccounts({
  ada: aws.credentials,
  bob: aws.credentials,
  server: { ...aws.credentials, endpointUrl: aws.endpoint },
});
/** Compares the buckets, and answers the plan with its actions in their order. */
const compare = async (input: Partial<CrossProfileSyncInput> = {}) => {
  // By default deletions are approved up to 100%, so that limits do not block tests about other
  // things. `input` replaces whole fields: a test that passes its own `deletePolicy` keeps nothing
  // of this one.
  const relationship = normalizePreviewProfile({
    source: { accountId: 'ada', bucket: 'photos' },
    destination: { accountId: 'bob', bucket: 'backup' },
    mode: 'mirror',
    deletePolicy: { enabled: true, maxDeletePercentage: 100 },
    ...input,
  });
  const { signal } = new AbortController();
  const actions: string[] = [];
  // A deletion has no source, so its key is taken from the destination.
  const note = ({ action, source, destination }: PlannedAction) =>
    actions.push(`${action} ${(source ?? destination)!.key}`);
  // New for each call, so a second comparison in a test cannot get its answer from what the first
  // one remembered.
  const memory = { known: new KnownCopies(), lastInStep: new LastInStep(temporaryFolder(), relationship) };
  const plan = await withSides(accountClients, relationship, { signal, onWaiting() {} }, (sides) =>
    compareSides(sides, relationship, signal, memory, note),
  );
  return { ...plan, actions };
};

test('finds what is missing, different and too much, in the order of bytes', async () => {
  // Keys that break easily on the way through URLs, XML or sorting. In UTF-8, U+FFEE comes before
  // the emoji; by UTF-16 units, as JavaScript compares strings, the emoji comes first.
  const odd = ['a//b', 'é', '\u{ffee}', '😀', 'a\nb', '%2F'];
  for (const key of odd) {
    await put('photos', key);
    await put('backup', key);
  }
  await put('photos', 'new', '1234');
  await put('photos', 'other', 'abc');
  await put('backup', 'other', 'abd');
  await put('backup', 'old', '12');
  // Six odd keys and two more on each side make 8 and 8, but 'other' is shared, so 9 different
  // keys are scanned. The bytes to copy are 4 for 'new' and 3 for 'other'. That one has the same
  // size on both sides and is told apart by its content.
  expect(await compare()).toMatchObject({
    actions: ['copy new', 'delete old', 'update other'],
    sourceObjects: 8,
    destinationObjects: 8,
    matchedObjects: 6,
    copyObjects: 1,
    updateObjects: 1,
    deleteObjects: 1,
    copyBytes: 7,
    deleteBytes: 2,
    scannedObjects: 9,
    canApply: true,
    sample: [
      { relativeKey: 'new', action: 'copy', size: 4 },
      { relativeKey: 'old', action: 'delete', size: 2 },
      { relativeKey: 'other', action: 'update', size: 3 },
    ],
  });
  // Without mirroring, 'old' is still scanned but nothing is planned for it.
  expect(await compare({ mode: 'update' })).toMatchObject({ deleteObjects: 0, scannedObjects: 9 });
});

test.each(['fast', 'verified'] as const)(
  'the %s comparison knows a copy of just this source, however it was cut',
  async (comparisonMode) => {
    const { ETag } = await put('photos', 'a', 'abc', { ContentType: 'text/plain', Metadata: { by: 'Ada' } });
    // An upload in parts gets another kind of ETag than a single put of the same bytes, so the
    // ETags cannot show that the two are alike. These entries name the source that the copy was
    // made from.
    const mark = { 'mirelo-transfer-token': 't', 'mirelo-source-size': '3', 'mirelo-source-etag': ETag! };
    const copy = { Bucket: 'backup', Key: 'a', Body: 'abc', ContentType: 'text/plain' };
    await putInParts(aws.client(), { ...copy, Metadata: { by: 'Ada', ...mark } });
    expect((await compare({ comparisonMode })).actions).toEqual([]);
    // The content is still the same, but the mark names another source, so the copy no longer
    // counts as one of this object.
    const otherMark = { ...mark, 'mirelo-source-etag': '"other"' };
    await putInParts(aws.client(), { ...copy, Metadata: { by: 'Ada', ...otherMark } });
    expect((await compare({ comparisonMode })).actions).toEqual(['update a']);
  },
);

test('only the verified comparison sees other metadata and tags, as far as they are to be kept', async () => {
  await put('photos', 'a', 'x', { Metadata: { by: 'Ada' } });
  await put('backup', 'a', 'x', { Metadata: { by: 'Bob' } });
  await put('photos', 'b', 'x', { Tagging: 'a=1&b=2' });
  await put('backup', 'b');
  await put('photos', 'c', 'x', { Tagging: 'a=1&b=2' });
  await put('backup', 'c', 'x', { Tagging: 'b=2&a=1' });
  // 'a' differs in metadata and 'b' in tags, with equal content. The fast comparison notices
  // neither. 'c' has the same tags in another order and must not show up in any mode.
  expect((await compare()).actions).toEqual([]);
  const verified = (preserveMetadata: boolean, preserveTags: boolean) =>
    compare({ comparisonMode: 'verified', transferOptions: { preserveMetadata, preserveTags } });
  expect((await verified(true, true)).actions).toEqual(['update a', 'update b']);
  expect((await verified(false, true)).actions).toEqual(['update b']);
  expect((await verified(true, false)).actions).toEqual(['update a']);
  // A server without tags has no place for them.
  aws.fault({ operation: 'GetObjectTagging', bucket: 'backup' }, { status: 501, code: 'NotImplemented' });
  // Tags are to be kept, but the destination cannot store them. Reporting 'b' would mean an update
  // in every run that never brings the two sides together.
  expect((await verified(false, true)).actions).toEqual([]);
});

// Ten objects at the destination, of which 0, 1 and 2 are missing at the source: 3 deletions, or
// 30.0%. The last row shows that reaching a limit exactly is still allowed.
test.each([
  [{ enabled: false }, ['Mirror deletions are not approved for this relationship.']],
  [{ maxDeletesPerRun: 2 }, ['The plan would delete 3 objects, above the 2 per-run limit.']],
  [{ maxDeletePercentage: 20 }, ['The plan would delete 30.0% of destination objects, above the 20% limit.']],
  [{ maxDeletePercentage: 30, maxDeletesPerRun: 3 }, []],
])('deletes are limited by %j', async (policy, blockers) => {
  for (const key of '0123456789') await put('backup', key);
  for (const key of '3456789') await put('photos', key);
  const deletePolicy = { enabled: true, maxDeletesPerRun: 100, maxDeletePercentage: 100, ...policy };
  expect(await compare({ deletePolicy })).toMatchObject({ blockers, canApply: blockers.length === 0 });
});

test('a source that is suddenly empty deletes nothing unless that is allowed', async () => {
  await put('backup', 'a');
  // This policy replaces the one in `compare`, so the 100% allowance is gone. Deleting the only
  // object would be all of the destination.
  expect(await compare({ deletePolicy: { enabled: true } })).toMatchObject({ canApply: false });
});

test.each([
  ['by-date', 'does not list objects in the order of their keys'],
  ['cut-short', 'listed only a part'],
  ['nowhere', 'bucket does not exist'],
])('a source that cannot be read as a whole is no empty one: %s', async (bucket, reason) => {
  // Taken for an empty source, each of these would plan the deletion of this object, as the mode
  // is mirror.
  await put('backup', 'a');
  await expect(compare({ source: { accountId: 'ada', bucket } })).rejects.toThrow(reason);
});

// 'ada' and 'bob' reach the same storage, so 'a/x/' inside 'a/' is refused while 'b/' lies apart.
// The bucket is empty here, and the row for 'server' goes through; the next test puts an object
// into it first.
test.each([
  ['bob', 'a/x/', true],
  ['bob', 'b/', false],
  ['server', 'a/x/', false],
])('the same bucket under the account %s and the prefix %s', async (accountId, prefix, isRefused) => {
  const comparison = compare({
    source: { accountId: 'ada', bucket: 'photos', prefix: 'a/' },
    destination: { accountId, bucket: 'photos', prefix },
  });
  if (isRefused) await expect(comparison).rejects.toThrow('overlapping prefixes in the same storage bucket');
  else expect((await comparison).canApply).toBe(true);
});

test('knows the same bucket by another name of its server', async () => {
  await put('photos', 'a/1');
  const comparison = compare({
    source: { accountId: 'ada', bucket: 'photos', prefix: 'a/' },
    destination: { accountId: 'server', bucket: 'photos' },
  });
  await expect(comparison).rejects.toThrow('overlapping prefixes in the same storage bucket');
});

test('names what would be deleted, however much there is to copy', async () => {
  await put('backup', 'b');
  const { sample } = await compare({ source: { accountId: 'ada', bucket: 'large' } });
  // The copies a1000 to a1199 fill the sample before 'b' is reached. The deletion then takes the
  // place of the last copy, a1199, which leaves a1198 just before it.
  expect(sample).toHaveLength(200);
  expect(sample.slice(-2)).toMatchObject([
    { action: 'copy', relativeKey: 'a1198' },
    { action: 'delete', relativeKey: 'b' },
  ]);
});
