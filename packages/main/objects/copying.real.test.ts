/*
 * Runs renames and copies of objects against a simulated S3 and compares what the program answers
 * with what the bucket then holds. A module-wide server and a fresh session for each test carry
 * everything. Objects are put in place with a plain client, faults are laid over chosen requests,
 * and then the program's own API, or the rename function with small limits, does the work. Faults
 * refuse, delay or cut off answers, or let another writer step in at an exact request. So the
 * order within a test matters: a fault must be set after the requests that prepare the objects and
 * before the call it is meant for.
 */
import {
  CreateBucketCommand,
  DeleteObjectCommand,
  DeleteObjectTaggingCommand,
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
} from '@aws-sdk/client-s3';
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import type { Answer, Fault, Match } from '../../../test/aws/index.ts';
import { startAwsForTests } from '../../../test/support/awsForTests.ts';
import { renameObject } from '../s3/copying/renameObject.ts';
import { repeatHeaders } from '../s3/repeatHeaders.ts';
import { TestObjects } from './testObjects.ts';

/**
 * Single copies, parts and the misleading annotation answer are all measured in this unit, so the
 * sizes below can be compared directly.
 */
const MiB = 1024 ** 2;
/**
 * The request that the tests share. Where another key or bucket is needed, it is spread and
 * overridden, so it must not be changed in place.
 */
const renaming = { bucketName: 'photos', sourceKey: 'old', destinationKey: 'new' };
/**
 * Replaced before each test, so helpers must read it when they are called and not keep a copy.
 */
let session: TestObjects;

/** S3 where it has no annotations: it overlooks what it does not know, and answers with the object. */
const unannotated: Answer = {
  match: { operation: 'ListObjectAnnotations', key: 'unannotated' },
  // As large as the objects that are renamed in parts, so that taking this answer for a list of
  // annotations would mean reading a whole object's content.
  reply: () => new Response(Buffer.alloc(6 * MiB), { headers: { 'content-length': String(6 * MiB) } }),
};
/**
 * ObjectWriter lets objects have rights of their own. With BucketOwnerEnforced the ACL reader
 * would return nothing for the bucket, and the tests about access rights would prove nothing.
 */
const aws = await startAwsForTests({
  bucket: { Bucket: 'photos', ObjectOwnership: 'ObjectWriter' },
  answers: [unannotated],
});
beforeEach(() => {
  // A sign-in at another endpoint or a registered mirror belongs to one session, so a new one
  // keeps it out of the next test.
  session = new TestObjects(aws.credentials);
});
// The session outlives the hook that makes it, so it is disposed by hand here and not with a using
// declaration.
afterEach(() => session[Symbol.dispose]());

/**
 * Writes with the plain client and not through the program, so it can also play another user who
 * writes in the middle of a rename.
 */
const put = (
  Key: string,
  Body: string | Buffer,
  more: Partial<PutObjectCommandInput> = {},
  ExpiresString?: string,
) => {
  // The further fields come last and can therefore replace the bucket as well, which the test with
  // a second Region relies on.
  const command = new PutObjectCommand({ Bucket: 'photos', Key, Body, ...more });
  // The header is sent as a raw string, so that a value such as "0", which is no date, reaches the
  // server unchanged.
  command.middlewareStack.use(repeatHeaders({ ExpiresString }));
  return aws.client().send(command);
};
/** Who has rights to an object beside its owner. */
const othersOf = async (Key: string) => {
  const { Grants = [] } = await aws.client().send(new GetObjectAclCommand({ Bucket: 'photos', Key }));
  // The first grant is taken to be the owner's and is dropped. Of a group's URI the last segment
  // is kept, so a public-read object gives [['AllUsers', 'READ']] and a private one gives [].
  return Grants.slice(1).map(({ Grantee, Permission }) => [Grantee?.URI?.split('/').pop(), Permission]);
};
/** What is in the bucket, by key. */
const contents = async () => {
  const { Contents = [] } = await aws.client().send(new ListObjectsV2Command({ Bucket: 'photos' }));
  // Reads content as text, which lets a test tell whose object has a name and not just that the
  // name is taken.
  const read = async ({ Key = '' }) => {
    const { Body } = await aws.client().send(new GetObjectCommand({ Bucket: 'photos', Key }));
    return [Key, await Body!.transformToString()];
  };
  // The objects are read at the same time, and the result is keyed by name, so the order in which
  // the answers come does not matter.
  return Object.fromEntries(await Promise.all(Contents.map(read)));
};
/**
 * Once versioning is suspended, a write or a delete without a version ID takes the place of the
 * version "null". Versions made while it was enabled stay.
 */
const keepVersions = (Status: 'Enabled' | 'Suspended' = 'Enabled') =>
  aws.client().send(
    new PutBucketVersioningCommand({
      Bucket: 'photos',
      VersioningConfiguration: { Status },
    }),
  );
/** Fits what is asked of objects after the first request for an operation. */
const laterThan =
  (operation: string): Match =>
  ({ key, startedAt }) =>
    !!key && startedAt > (aws.requests(operation)[0]?.startedAt ?? Number.POSITIVE_INFINITY);
/** Renames while others do something at the moment of a request. */
async function during(match: Match, after: number, meanwhile: () => unknown, more: Fault = {}) {
  // Lets the given number of fitting requests pass, then runs the callback once before the server
  // acts on the next one. The further fault fields come last and can override these defaults.
  aws.fault(match, { after, times: 1, meanwhile, ...more });
  return await session.api.renameObject(renaming);
}

describe('a rename', () => {
  test('takes everything along and leaves nothing behind', async () => {
    // Each of these is lost in its own way: S3 never copies an ACL along with an object, and the
    // redirect has a letter outside ASCII, which a header can garble.
    const more = {
      ContentType: 'text/x',
      Metadata: { by: 'Ada' },
      Tagging: 'a=1',
      ACL: 'public-read',
      WebsiteRedirectLocation: '/über',
    } as const;
    await put('old', Buffer.from('text'), more, '0');
    expect(await session.api.renameObject(renaming)).toEqual({ success: true, newKey: 'new' });
    expect(await contents()).toEqual({ new: 'text' });
    const address = { Bucket: 'photos', Key: 'new' };
    // The redirect comes back as its UTF-8 bytes read one by one as Latin-1: "ü" is the bytes C3
    // BC and appears as "Ã¼". The same form on the copy shows that the bytes were not encoded a
    // second time.
    expect(await aws.client().send(new HeadObjectCommand(address))).toMatchObject({
      ContentType: 'text/x',
      Metadata: { by: 'Ada' },
      ExpiresString: '0',
      WebsiteRedirectLocation: Buffer.from('/über').toString('latin1'),
    });
    expect(await othersOf('new')).toEqual([['AllUsers', 'READ']]);
    expect(await aws.client().send(new GetObjectTaggingCommand(address))).toMatchObject({
      TagSet: [{ Key: 'a', Value: '1' }],
    });
  });

  test('never replaces an object, also not one that came meanwhile', async () => {
    const refused = {
      success: false,
      code: 'DestinationExists',
      error: 'An object with that name already exists.',
    };
    await put('old', 'text');
    // The name is still free when the program looks, and is taken when the copy arrives. A look
    // beforehand is not enough here; the copy itself has to carry a condition.
    expect(await during('CopyObject', 0, () => put('new', 'precious'))).toEqual(refused);
    expect(await session.api.renameObject(renaming)).toEqual(refused);
    // The one request is that of the first attempt. The second rename found the name taken and
    // stopped before it copied.
    expect(aws.requests('CopyObject')).toHaveLength(1);
    expect(await contents()).toEqual({ old: 'text', new: 'precious' });
  });

  test('leads to no place where a mirror would delete the object', async () => {
    await put('old', 'text');
    const placeOf = (prefix: string) => ({ endpoint: 'aws', bucketName: 'photos', prefix });
    // The mirror's destination prefix is "new", and so the key "new" lies within it. The mirror
    // would remove an object there that its source does not have.
    const mirror = { name: 'Trips', source: placeOf('trips/'), destination: placeOf('new') };
    session.work.register({ name: 'syncs', listMirrors: () => [mirror] });
    expect(await session.api.renameObject(renaming)).toMatchObject({ code: 'MirrorDestination' });
    expect(await contents()).toEqual({ old: 'text' });
  });

  test('says so when its source changes during the copy', async () => {
    await put('old', 'text');
    // The source no longer is what was looked at when the copy reaches the server, so the copy is
    // refused and no object "new" comes to be.
    expect(await during('CopyObject', 0, () => put('old', 'newer text'))).toEqual({
      success: false,
      code: 'CopyFailed',
      error: 'The object was changed while it was being copied. Look at it again, then retry.',
    });
    expect(await contents()).toEqual({ old: 'newer text' });
  });

  // The last column is the number of fitting requests that pass first. With HeadObject and 2, the
  // change comes just before the third look; with DeleteObject and 0, it comes with the deletion
  // itself, when no further look could notice it.
  test.each([
    ['before it looks again', false, 'HeadObject', 2],
    ['after it has looked again', false, 'DeleteObject', 0],
    ['before it looks again, in a bucket with versions', true, 'HeadObject', 2],
    ['after it has looked again, in a bucket with versions', true, 'DeleteObject', 0],
  ])('keeps a source that changes %s', async (_, versions, operation, after) => {
    if (versions) await keepVersions();
    await put('old', 'text');
    // The copy was complete before the change, so the rename counts as a success, with a warning.
    // Deleting "old" now would destroy the newer text, which exists nowhere else.
    expect(await during(operation, after, () => put('old', 'newer text'))).toEqual({
      success: true,
      newKey: 'new',
      warning: "Object was copied to 'new', but the original 'old' has been changed since and was kept.",
      isOriginalKept: true,
    });
    expect(await contents()).toEqual({ old: 'newer text', new: 'text' });
  });

  test('gives a free name to one of two objects, also where a server overlooks conditions', async () => {
    session.signIn(aws.credentials, aws.endpoint);
    // The server would accept both copies, and the delay gives them time to overlap. The program
    // itself must therefore let one rename of a name finish its claim before the other begins.
    aws.fault('CopyObject', { ignoreConditions: true, delay: 300 });
    await Promise.all(['one', 'two'].map((key) => put(key, key)));
    const rename = (sourceKey: string) => session.api.renameObject({ ...renaming, sourceKey });
    // The rename of "one" is started first and gets the name. The answers stand in the order of
    // the calls, not in that in which they arrive.
    expect(await Promise.all([rename('one'), rename('two')])).toEqual([
      { success: true, newKey: 'new' },
      { success: false, code: 'DestinationExists', error: 'An object with that name already exists.' },
    ]);
    expect(await contents()).toEqual({ new: 'one', two: 'two' });
  });

  test('keeps the original when another computer gets the free name at the same moment', async () => {
    session.signIn(aws.credentials, aws.endpoint);
    await put('old', 'text');
    // Both have found it free, and the other one's copy comes last.
    const lookAtCopy = { operation: 'HeadObject', key: 'new' };
    // The third look at "new" comes after the copy was made. "text" and "more" both have four
    // bytes, so the size cannot tell the copy from the other computer's object.
    aws.fault(lookAtCopy, { after: 2, times: 1, meanwhile: () => put('new', 'more') });
    expect(await session.api.renameObject(renaming)).toMatchObject({ code: 'DestinationExists' });
    expect(await contents()).toEqual({ old: 'text', new: 'more' });
  });

  test('does not take an object without its metadata for the copy whose answer was lost', async () => {
    await put('old', 'text', { Metadata: { by: 'Ada' } });
    // Somebody else's object takes the name first, the conditional copy fails, and its answer is
    // cut off. The content found under the name is the expected one, and just the missing metadata
    // shows that it is not the program's copy.
    aws.fault('CopyObject', { times: 1, meanwhile: () => put('new', 'text'), cutReplyAfter: 0 });
    expect(await session.api.renameObject(renaming)).toMatchObject({ code: 'DestinationExists' });
    expect(await contents()).toEqual({ old: 'text', new: 'text' });
  });

  test('tells of what is left behind', async () => {
    await put('old', 'text');
    // A single refusal, so that the second rename in this test can get through to its deletion.
    aws.fault('DeleteObject', { status: 403, code: 'AccessDenied', message: 'Access Denied', times: 1 });
    expect(await session.api.renameObject(renaming)).toEqual({
      success: true,
      newKey: 'new',
      warning:
        "Object was copied to 'new' but the original 'old' could not be deleted (Access Denied). Please remove it manually.",
      isOriginalKept: true,
    });
    // From here on a deletion without a version ID merely adds a delete marker. The rename
    // succeeds, but the old content can still be reached, which the warning has to say.
    await keepVersions();
    expect(await session.api.renameObject({ ...renaming, destinationKey: 'third' })).toEqual({
      success: true,
      newKey: 'third',
      warning: expect.stringContaining('retained as a previous version'),
    });
  });

  test('costs no older version while the bucket keeps no new ones', async () => {
    // Both objects written before versioning is enabled get the version ID "null". Those are what
    // a later write or delete would replace once versioning is suspended.
    await put('old', 'oldest text');
    await put('deleted', 'deleted text');
    await keepVersions();
    await put('old', 'text');
    // Leaves a delete marker on top, so the name looks free although its version "null" still
    // holds 12 bytes.
    await aws.client().send(new DeleteObjectCommand({ Bucket: 'photos', Key: 'deleted' }));
    await keepVersions('Suspended');
    const replacing = { ...renaming, destinationKey: 'deleted' };
    // The copy would become the new version "null" of that name and destroy the old content, so it
    // has to be refused before anything is written.
    expect(await session.api.renameObject(replacing)).toMatchObject({ code: 'VersioningSuspended' });
    expect(await session.api.renameObject(renaming)).toMatchObject({
      warning: expect.stringContaining('this would replace the object\'s version "null" for good'),
      isOriginalKept: true,
    });
    const { Versions = [] } = await aws.client().send(new ListObjectVersionsCommand({ Bucket: 'photos' }));
    // Nothing was lost: "deleted text" has 12 bytes, "oldest text" 11, and "text" 4 in both its
    // original and its copy. The pairs are sorted as strings, which puts "old,11" before "old,4".
    expect(Versions.map(({ Key, Size }) => [Key, Size]).sort()).toEqual([
      ['deleted', 12],
      ['new', 4],
      ['old', 11],
      ['old', 4],
    ]);
  });

  test('makes no copy that Ceph would empty with the original, while the bucket keeps no new versions', async () => {
    session.signIn(aws.credentials, aws.endpoint);
    await keepVersions('Suspended');
    await put('old', 'text', { Metadata: { by: 'Ada' }, Tagging: 'a=1' });
    const copy = { Bucket: 'photos', Key: 'new' };
    // Ceph drops the tags where the copy is described anew.
    const loseTags = () => aws.client().send(new DeleteObjectTaggingCommand(copy));
    // The tags vanish just as the program first reads them back from the copy, so they are there
    // at the end only if it notices this and sets them again.
    aws.fault({ operation: 'GetObjectTagging', key: 'new' }, { times: 1, meanwhile: loseTags });
    expect(await session.api.renameObject(renaming)).toEqual({ success: true, newKey: 'new' });
    // An array must match in length too, so this also proves that there was a single copy request.
    // With REPLACE the server takes no metadata from the source; the program has to send it all
    // along.
    expect(aws.requests('CopyObject')).toMatchObject([
      { headers: { 'x-amz-metadata-directive': 'REPLACE' } },
    ]);
    expect(await aws.client().send(new HeadObjectCommand(copy))).toMatchObject({ Metadata: { by: 'Ada' } });
    const { TagSet } = await aws.client().send(new GetObjectTaggingCommand(copy));
    expect(TagSet).toEqual([{ Key: 'a', Value: '1' }]);
  });

  test('does not begin while nobody can tell whether it would cost an older version', async () => {
    await put('old', 'text');
    // Without a number of times the fault stays, so repeating the request does not help. An
    // unknown state must count as a refusal and not as a bucket without versions.
    aws.fault('GetBucketVersioning', { status: 500, message: 'Try again' });
    const refused = { success: false, code: 'InternalError', error: 'Try again' };
    expect(await session.api.renameObject(renaming)).toEqual(refused);
    expect(await contents()).toEqual({ old: 'text' });
  });

  test('keeps the original of a copy that could not be given its rights', async () => {
    await put('old', 'text', { ACL: 'public-read' });
    const denied = { status: 403, code: 'AccessDenied', message: 'Access Denied' };
    // Set after the original was written, because that request carries the same header and would
    // be refused too.
    aws.fault({ headers: { 'x-amz-acl': /./ } }, denied);
    expect(await session.api.renameObject(renaming)).toEqual({
      success: true,
      newKey: 'new',
      warning:
        "Object was copied to 'new' without its access rights (ACL), which could not be set (Access Denied). The original 'old' was kept.",
      isOriginalKept: true,
    });
    // The original is still public and the copy is private. Had the original been deleted, the
    // readers would have lost the object without notice.
    expect([await othersOf('old'), await othersOf('new')]).toEqual([[['AllUsers', 'READ']], []]);
  });

  test('keeps the original that everybody can read when its rights may not be read', async () => {
    await put('old', 'text', { ACL: 'public-read' });
    // The ACL reader answers a refusal as if nobody else had rights, so the public access has to
    // be found out in another way for this warning to appear.
    aws.fault('GetObjectAcl', { status: 403, code: 'AccessDenied' });
    expect(await session.api.renameObject(renaming)).toEqual({
      success: true,
      newKey: 'new',
      warning:
        "Object was copied to 'new' without its access for everybody, since its access rights (ACL) could not be read. The original 'old' was kept.",
      isOriginalKept: true,
    });
    // Written anew without an ACL, the object is private. The same refusal then costs nothing, and
    // the rename goes through without a warning.
    await put('old', 'text');
    const other = { ...renaming, destinationKey: 'third' };
    expect(await session.api.renameObject(other)).toEqual({ success: true, newKey: 'third' });
  });

  test('is brought to its end when the user signs out after the copy has begun', async () => {
    await put('old', 'text');
    // The sign-out begins while the copy is on its way. Stopping there would leave the object
    // under both names, so the deletion must still be allowed.
    expect(await during('CopyObject', 0, async () => session.barrier.begin())).toEqual({
      success: true,
      newKey: 'new',
    });
    expect(await contents()).toEqual({ new: 'text' });
  });

  test.each(['CopyObject', 'DeleteObject'])(
    'goes on when the answer to its %s is lost',
    async (operation) => {
      await put('old', 'text');
      // The server does the work, but its answer is cut before the first byte. A repeated copy
      // would meet its own result under the new name and must not take it for somebody else's
      // object.
      aws.fault(operation, { cutReplyAfter: 0, times: 1 });
      expect(await session.api.renameObject(renaming)).toEqual({ success: true, newKey: 'new' });
      expect(await contents()).toEqual({ new: 'text' });
    },
  );

  test.each([
    ['CopyObject', 'new', { code: 'DestinationExists' }],
    ['DeleteObject', 'old', { warning: expect.stringContaining('has been changed since and was kept') }],
  ])(
    'replaces and deletes nothing that comes after the lost answer to its %s, also at a server that overlooks conditions',
    async (lost, key, outcome) => {
      session.signIn(aws.credentials, aws.endpoint);
      await put('old', 'text');
      aws.fault(lost, { cutReplyAfter: 0, times: 1 });
      // It looks up the lost request anew for every request it is asked about, so it can be made
      // before that request exists. Until then the start is compared with infinity and nothing
      // fits.
      const next = laterThan(lost);
      expect(await during(next, 0, () => put(key, 'precious'), { ignoreConditions: true })).toMatchObject(
        outcome,
      );
      // The computed key replaces one of the two before it: a lost copy leaves { old: 'text', new:
      // 'precious' }, a lost deletion { old: 'precious', new: 'text' }.
      expect(await contents()).toEqual({ old: 'text', new: 'text', [key]: 'precious' });
    },
  );

  test.each([
    { status: 501, code: 'NotImplemented' },
    { status: 400, code: 'InvalidArgument', message: 'If-Match and If-None-Match are not supported.' },
  ])(
    'works with a server that refuses to know conditions, and replaces nothing there either: $code',
    async (unknown) => {
      // A session of its own at the explicit endpoint, disposed at the end of the test, so that
      // what it learns about this server does not rest on the shared one.
      using own = new TestObjects(aws.credentials, aws.endpoint);
      // Both conditions are refused every time, so the program has to go on without them and look
      // at the name itself. The second rename below shows that it still does.
      aws.fault({ headers: { 'if-none-match': '*' } }, unknown);
      aws.fault({ operation: 'DeleteObject', headers: { 'if-match': /./ } }, unknown);
      await put('old', 'text');
      expect(await own.api.renameObject(renaming)).toEqual({ success: true, newKey: 'new' });
      await put('old', 'other');
      expect(await own.api.renameObject(renaming)).toMatchObject({ code: 'DestinationExists' });
      expect(await contents()).toEqual({ old: 'other', new: 'text' });
      expect(aws.requests('CopyObject')[0]!.headers).not.toHaveProperty('x-amz-checksum-algorithm');
    },
  );

  test('passes on why the new name could not be looked at', async () => {
    // An answer to HEAD has no body, so just the status 403 is there to tell the program what went
    // wrong.
    aws.fault('HeadObject', { status: 403 });
    expect(await session.api.renameObject(renaming)).toEqual({
      success: false,
      code: 'AccessDenied',
      error: expect.stringContaining('This profile cannot read the object.'),
    });
  });
});

describe('a rename in parts', () => {
  // The seven letters do not divide a part evenly: a cut at 5 MiB falls after the sixth letter.
  // Parts that were swapped or cut wrongly would therefore break the pattern.
  const content = Buffer.alloc(6 * MiB, 'corvane');
  // The object has exactly the size of the limit and already goes in parts. As a part has at least
  // 5 MiB, except for the last one, 6 MiB make two parts.
  const options = { limits: { singleCopyLimit: 6 * MiB, smallest: 5 * MiB, mostParts: 10_000 } };
  // Calls the function directly because the limits are given here. It takes the clients from the
  // session at each call, so a test can sign in elsewhere first.
  const run = () =>
    renameObject(session.clients, renaming, {
      ...options,
      onProgress: ({ copiedParts, totalParts }) => progress.push(`${copiedParts} of ${totalParts}`),
    });
  let progress: string[];
  beforeEach(async () => {
    progress = [];
    // Tags are written as a URL query: "a%20b=1%2B2" stands for the key "a b" with the value
    // "1+2". Decoding it twice, or not at all, would show in the copied tags.
    const more = {
      ContentType: 'text/x',
      Metadata: { by: 'Ada' },
      Tagging: 'a%20b=1%2B2',
      ACL: 'public-read',
    } as const;
    await put('old', content, more, '0');
  });

  test('takes everything along', async () => {
    const AnnotationPayload = Buffer.from('ü');
    // More annotations than one page has.
    for (let name = 0; name < 11; name++)
      await aws.client().send(
        new PutObjectAnnotationCommand({
          Bucket: 'photos',
          Key: 'old',
          AnnotationName: `n${name}`,
          AnnotationPayload,
        }),
      );
    expect(await run()).toEqual({ success: true, newKey: 'new' });
    // Progress is told once after each part and reaches the total, so a window can rely on the
    // last message.
    expect(progress).toEqual(['1 of 2', '2 of 2']);
    const address = { Bucket: 'photos', Key: 'new' };
    const last = new GetObjectAnnotationCommand({ ...address, AnnotationName: 'n10' });
    expect(await (await aws.client().send(last)).AnnotationPayload!.transformToString()).toBe('ü');
    const copy = await aws.client().send(new GetObjectCommand(address));
    expect(copy).toMatchObject({ ContentType: 'text/x', Metadata: { by: 'Ada' }, ExpiresString: '0' });
    expect(await othersOf('new')).toEqual([['AllUsers', 'READ']]);
    // Compares bytes, since a wrong order of parts would leave size and headers as they should be.
    expect(content.equals(await copy.Body!.transformToByteArray())).toBe(true);
    expect(await aws.client().send(new GetObjectTaggingCommand(address))).toMatchObject({
      TagSet: [{ Key: 'a b', Value: '1+2' }],
    });
    const sizes = (await aws.client().send(new ListObjectsV2Command({ Bucket: 'photos' }))).Contents;
    expect(sizes).toMatchObject([{ Key: 'new', Size: content.length }]);
  });

  test.each([
    [
      'keeps the source when its annotations cannot be read',
      { status: 403, code: 'AccessDenied' },
      'GetObjectAnnotation',
      'annotations, which could not be copied (AccessDenied)',
    ],
    [
      'takes an object whose annotations nobody may list for one without',
      { status: 403, code: 'AccessDenied' },
      'ListObjectAnnotations',
      undefined,
    ],
  ])('%s', async (_, fault: Fault, operation, lacks) => {
    await aws.client().send(
      new PutObjectAnnotationCommand({
        Bucket: 'photos',
        Key: 'old',
        AnnotationName: 'a',
        AnnotationPayload: Buffer.from('a'),
      }),
    );
    // Set after the annotation was written. In the first case the program knows that there is one
    // it cannot read; in the second it cannot even learn of it, and so has nothing to warn about.
    aws.fault(operation, fault);
    expect(await run()).toEqual({
      success: true,
      newKey: 'new',
      ...(lacks && {
        isOriginalKept: true,
        warning: `Object was copied to 'new' without its ${lacks}. The original 'old' was kept.`,
      }),
    });
  });

  test.each([
    [
      'keeps the source when its tags cannot be read',
      { status: 403, code: 'AccessDenied', message: '' },
      true,
    ],
    ['takes a server without tags for one that has none', { status: 501, code: 'NotImplemented' }, false],
  ])('%s', async (_, fault: Fault, isKept) => {
    aws.fault('GetObjectTagging', fault);
    const renamed = await run();
    expect(renamed).toMatchObject({ success: true });
    // Both sides are false where no warning is expected, and both are the text where one is. The
    // server's message is empty in the first case, so the text names the error code instead.
    expect('warning' in renamed && renamed.warning).toEqual(
      isKept &&
        "Object was copied to 'new' without its tags, which could not be read (The server answered with the error AccessDenied.). The original 'old' was kept.",
    );
    const { KeyCount } = await aws.client().send(new ListObjectsV2Command({ Bucket: 'photos' }));
    expect(KeyCount).toBe(isKept ? 2 : 1);
  });

  test('reads no content in place of annotations', async () => {
    await put('unannotated', content);
    const rename = { ...renaming, sourceKey: 'unannotated' };
    expect(await renameObject(session.clients, rename, options)).toEqual({ success: true, newKey: 'new' });
    const [list] = aws.requests('ListObjectAnnotations');
    // Without this the test would also pass if the program never asked for annotations.
    expect(list).toBeDefined();
  });

  test('is found when the answer to its end is lost', async () => {
    // The upload no longer exists once it is completed, so completing it again cannot succeed. The
    // program has to recognize the finished object instead.
    aws.fault('CompleteMultipartUpload', { cutReplyAfter: 0, times: 1 });
    expect(await run()).toEqual({ success: true, newKey: 'new' });
    expect(Object.keys(await contents())).toEqual(['new']);
  });

  test('keeps the original where a lost answer leaves its copy in doubt', async () => {
    expect(await run()).toMatchObject({ success: true });
    // Copied at once, an object has another ETag than from its parts.
    aws.fault('CopyObject', { cutReplyAfter: 0, times: 1 });
    // Goes through the session's API with its ordinary limits, so the 6 MiB are copied in one
    // request, the one whose answer is lost.
    const back = { ...renaming, sourceKey: 'new', destinationKey: 'newer' };
    // The ETag of an object made of parts is no MD5 of its content, so it cannot confirm the new
    // copy. The doubt is resolved by keeping the original, never by deleting it.
    expect(await session.api.renameObject(back)).toEqual({
      success: true,
      newKey: 'newer',
      warning:
        "Object was copied to 'newer', as far as can be told: the server's answer was lost. The original 'new' was kept.",
      isOriginalKept: true,
    });
  });

  test('makes no copy of two objects where a server overlooks that the original changes meanwhile', async () => {
    session.signIn(aws.credentials, aws.endpoint);
    // The other content has the same length, so neither the size nor the parts' ranges reveal that
    // the second part would come from another object.
    const meanwhile = () => put('old', Buffer.alloc(content.length, 'other'));
    aws.fault('UploadPartCopy', { after: 1, meanwhile, ignoreConditions: true });
    expect(await run()).toMatchObject({ success: false, error: 'The object has been changed since.' });
    expect(Object.keys(await contents())).toEqual(['old']);
  });

  test('makes an object that can be renamed where a server compares other ETags than it tells', async () => {
    session.signIn(aws.credentials, aws.endpoint);
    expect(await run()).toEqual({ success: true, newKey: 'new' });
    // Set after the first rename, whose own conditional requests must still work. From now on any
    // copy with a condition on its source fails, so the second rename has to manage without one.
    aws.fault(
      { headers: { 'x-amz-copy-source-if-match': /./ } },
      { status: 412, code: 'PreconditionFailed' },
    );
    const again = { ...renaming, sourceKey: 'new', destinationKey: 'newer' };
    expect(await session.api.renameObject(again)).toEqual({ success: true, newKey: 'newer' });
  });

  test('gives the copy its tags where a server drops them, and does not tell its ETag', async () => {
    session.signIn(aws.credentials, aws.endpoint);
    session.clients.getClient().middlewareStack.add(
      (next, { commandName }) =>
        async (args) => {
          // Waits for the answer first, because the output can be altered only when the inner
          // steps have read it.
          const reply = await next(args);
          if (commandName === 'CompleteMultipartUploadCommand') Object.assign(reply.output, { ETag: '' });
          return reply;
        },
      { step: 'initialize' },
    );
    const address = { Bucket: 'photos', Key: 'new' };
    const lose = () => aws.client().send(new DeleteObjectTaggingCommand(address));
    // Even tags that were sent with the upload are gone at the first look, so the program must
    // compare them and set them again.
    aws.fault({ operation: 'GetObjectTagging', key: 'new' }, { times: 1, meanwhile: lose });
    expect(await run()).toEqual({ success: true, newKey: 'new' });
    expect(await aws.client().send(new GetObjectTaggingCommand(address))).toMatchObject({
      TagSet: [{ Key: 'a b', Value: '1+2' }],
    });
  });

  test('names its parts as needed while it runs, and leaves none behind when it fails', async () => {
    let needed: unknown;
    // Runs while the second part is being asked for, when the upload is unfinished. Cleaning up
    // half uploads at that moment must spare this one.
    const meanwhile = async () => {
      needed = await session.work.listHalfUploads();
    };
    const refusal = { status: 403, code: 'AccessDenied', message: 'No more' };
    aws.fault('UploadPartCopy', { after: 1, meanwhile, ...refusal });
    expect(await run()).toEqual({ success: false, code: 'CopyFailed', error: 'No more' });
    expect(needed).toMatchObject([{ bucket: 'photos', key: 'new', uploadId: expect.any(String) }]);
    // Once the upload has been given up, it must no longer be named as needed, or later remains
    // under that key would be kept for nothing.
    expect(await session.work.listHalfUploads()).toEqual([]);
    const { Uploads } = await aws.client().send(new ListMultipartUploadsCommand({ Bucket: 'photos' }));
    // The SDK leaves the list undefined when the server names no uploads, so this means that there
    // are none.
    expect(Uploads).toBeUndefined();
  });
});

test('a copy tells what it lacks', async () => {
  await put('old', 'text', { ACL: 'public-read' });
  // A copy deletes nothing, so a missing ACL leads to a warning here and not to a kept original as
  // in a rename.
  aws.fault({ headers: { 'x-amz-acl': /./ } }, { status: 501, code: 'NotImplemented', message: 'No ACLs' });
  expect(await session.api.copyObject(renaming)).toMatchObject({
    success: true,
    warning: 'The object was copied without its access rights (ACL), which could not be set (No ACLs).',
  });
});

test('what S3 does not copy is left as it is, and the answer says what to do', async () => {
  await put('old', 'text', { StorageClass: 'GLACIER' });
  expect(await session.api.renameObject(renaming)).toMatchObject({
    success: false,
    error: 'The object is archived. Restore it first, then try again.',
  });
  // The object is still archived, yet the message changes. It thus follows from the server's
  // answer to the copy and not from the storage class alone.
  aws.fault('CopyObject', { status: 403, code: 'AccessDenied', message: 'Access Denied' });
  expect(await session.api.renameObject(renaming)).toMatchObject({
    success: false,
    error: expect.stringContaining('Check s3:PutObject'),
  });
});

test('a copy goes to the Region of its bucket', async () => {
  const CreateBucketConfiguration = { LocationConstraint: 'eu-west-1' } as const;
  await aws.client().send(new CreateBucketCommand({ Bucket: 'far', CreateBucketConfiguration }));
  // Writes to the second bucket by overriding the default one. The program gets just the bucket's
  // name and has to find its Region itself.
  await put('old', 'text', { Bucket: 'far' });
  expect(await session.api.copyObject({ ...renaming, bucketName: 'far' })).toMatchObject({ success: true });
});

test('a copy replaces what has its name, and tells the window when it is done', async () => {
  await put('old', 'text');
  await put('new', 'older text');
  const copied = { success: true, checksumCRC32: expect.any(String) };
  // Unlike a rename, a copy may take a name that is in use: "older text" is replaced without a
  // question.
  expect(await session.api.copyObject(renaming)).toEqual(copied);
  expect(await contents()).toEqual({ old: 'text', new: 'text' });
  // Checked before the copy onto itself. The event repeats the request along with the result, so
  // the window can tell which copy is done.
  expect(session.events).toEqual([['copy-complete', { ...renaming, ...copied }]]);
  const itself = { ...renaming, destinationKey: 'old' };
  expect(await session.api.copyObject(itself)).toMatchObject({
    error: 'Source and destination keys are identical — refusing to copy a key onto itself.',
  });
});
