/*
 * Runs `rewriteObject` against the S3 that `startAwsForTests` provides, and compares what others
 * see of the object before and after. The code under test works through the client of `session`,
 * while the helpers write and read through `aws.client()` and so play the other users. With
 * `aws.fault` a test breaks or delays a chosen request, or slips in somebody else's write at that
 * moment. The order within a test matters: the object has to be there before a fault is set that
 * would also hit its own `put`.
 */
import {
  DeleteObjectCommand,
  DeleteObjectTaggingCommand,
  GetObjectAclCommand,
  GetObjectCommand,
  GetObjectTaggingCommand,
  HeadObjectCommand,
  ListObjectVersionsCommand,
  PutBucketOwnershipControlsCommand,
  PutBucketVersioningCommand,
  PutObjectCommand,
  type PutObjectCommandInput,
  PutPublicAccessBlockCommand,
} from '@aws-sdk/client-s3';
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import type { Fault, Match } from '../../../../test/aws/index.ts';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { TestSession } from '../../testing/testSession.ts';
import { repeatHeaders } from '../repeatHeaders.ts';
import { beginRewriting, type RewriteTarget, rewriteObject } from './rewriteObject.ts';

/**
 * The blank, the umlaut and the plus sign have to be encoded in the copy source, so every copy in
 * these tests also proves that its key is written correctly.
 */
const page = { bucketName: 'photos', key: 'a b/ü+.html' };
const address = { Bucket: page.bucketName, Key: page.key };
const owner = 'id=75aa57f09aa0c8caeab4f8c24e99d10f8e7faeebf76c078efc7c6caea54ba06a';
const everybody = 'uri=http://acs.amazonaws.com/groups/global/AllUsers';
let session: TestSession;

/**
 * With `ObjectWriter` the bucket honours ACLs. Under `BucketOwnerEnforced` it would refuse the
 * `public-read` that `old` is written with.
 */
const aws = await startAwsForTests({ bucket: { Bucket: 'photos', ObjectOwnership: 'ObjectWriter' } });
beforeEach(() => {
  session = new TestSession(aws.credentials);
});
afterEach(() => session[Symbol.dispose]());

/**
 * `Expires` of the command takes a date, and a text such as '0' is none. It therefore goes in as a
 * raw header, through the same middleware that `rewriteObject` uses.
 */
const put = (more: Partial<PutObjectCommandInput>, ExpiresString?: string) => {
  const command = new PutObjectCommand({ ...address, ...more });
  command.middlewareStack.use(repeatHeaders({ ExpiresString }));
  return aws.client().send(command);
};
/** All that others see of the object. */
const look = async () => {
  const client = aws.client();
  // Tags and rights are no part of the answer to GetObject, so each takes a request of its own.
  const [object, { TagSet = [] }, { Grants = [] }] = await Promise.all([
    client.send(new GetObjectCommand(address)),
    client.send(new GetObjectTaggingCommand(address)),
    client.send(new GetObjectAclCommand(address)),
  ]);
  return {
    content: await object.Body!.transformToString(),
    type: object.ContentType,
    cache: object.CacheControl,
    expires: object.ExpiresString,
    metadata: object.Metadata,
    tags: TagSet.map(({ Key, Value }) => `${Key}=${Value}`),
    rights: Grants.map(
      ({ Grantee, Permission }) =>
        `${Permission} ${Grantee?.URI ? `uri=${Grantee.URI}` : `id=${Grantee?.ID}`}`,
    ),
  };
};
const old = {
  Body: 'old',
  ContentType: 'text/x',
  CacheControl: 'no-cache',
  Metadata: { by: 'Ada' },
  Tagging: 'a=1',
  ACL: 'public-read',
} as const;
/**
 * Only `type` differs from `old`; `public-read` shows up as the last two grants. There is no
 * `expires` here because `toEqual` takes a property that is undefined for a missing one.
 */
const rewritten = {
  content: 'old',
  type: 'text/html',
  cache: 'no-cache',
  metadata: { by: 'Ada' },
  tags: ['a=1'],
  rights: [`FULL_CONTROL ${owner}`, `READ ${everybody}`],
};
/**
 * The change names the content type alone, so whatever else survives was carried over by
 * `rewriteObject` itself. The client is passed as a function, which the rewrite calls anew for its
 * steps.
 */
const rewrite = (target: Partial<RewriteTarget> = {}) =>
  rewriteObject(
    () => session.clients.getClient(),
    { ...page, ...target },
    () => ({ ContentType: 'text/html' }),
  );
const changed = {
  code: 'PreconditionFailed',
  message: 'Object changed after preview; refresh before applying',
};
/** Fits what is asked of the object after the first request for an operation. */
const laterThan =
  (operation: string): Match =>
  ({ key, startedAt }) =>
    !!key && startedAt > (aws.requests(operation)[0]?.startedAt ?? Number.POSITIVE_INFINITY);
/** Rewrites while others do something at the moment of a request. */
async function during(match: Match, after: number, meanwhile: () => unknown, more: Fault = {}) {
  // The fault strikes once, after as many matching requests as `after` says have passed. An error
  // is answered rather than thrown, so that a test can compare it like a result.
  aws.fault(match, { after, times: 1, meanwhile, ...more });
  return await rewrite().catch((error) => error);
}
/** S3 tells by whole seconds when an object was written. */
const nextSecond = async () => {
  const { LastModified } = await aws.client().send(new HeadObjectCommand(address));
  // An object written at 0.9 s is dated 0 s, and the wait ends just after 1.0 s, so the next write
  // surely bears a later date. Without this, a write with the same content in the same second
  // could not be told from the first: its ETag and date would both be equal.
  await expect.poll(() => Date.now() - LastModified!.getTime()).toBeGreaterThan(1000);
};
const keepVersions = (Status: 'Enabled' | 'Suspended' = 'Enabled') =>
  aws.client().send(
    new PutBucketVersioningCommand({
      Bucket: 'photos',
      VersioningConfiguration: { Status },
    }),
  );
/**
 * Delete markers are listed apart from `Versions` and do not count. The number is for the whole
 * bucket, which is enough as the tests write a single key.
 */
const countVersions = async () =>
  (await aws.client().send(new ListObjectVersionsCommand({ Bucket: 'photos' }))).Versions?.length;

test('changes what it is to change, and nothing else', async () => {
  // '0' is not a valid date, so it only survives if the header is repeated as text.
  await put(old, '0');
  expect(await rewrite()).toEqual({});
  expect(await look()).toEqual({ ...rewritten, expires: '0' });
  const grants = { GrantFullControl: owner, GrantRead: 'id=friend, id=aunt', GrantReadACP: 'id=aunt' };
  // S3 refuses a canned ACL beside single grants, so the one from `old` has to be taken out. The
  // aunt has two permissions, which must both come back.
  await put({ ...old, ACL: undefined, ...grants });
  expect(await rewrite()).toEqual({});
  expect(await look()).toEqual({
    ...rewritten,
    rights: [`FULL_CONTROL ${owner}`, 'READ id=friend', 'READ id=aunt', 'READ_ACP id=aunt'],
  });
});

describe.each([false, true])('with versions: %s', (hasVersions) => {
  beforeEach(async () => void (hasVersions && (await keepVersions())));
  const newer = { Body: 'new', ContentType: 'text/y', Tagging: 'b=2' };
  const untouched = {
    content: 'new',
    type: 'text/y',
    metadata: {},
    tags: ['b=2'],
    rights: [`FULL_CONTROL ${owner}`],
  };

  // The third case has the same ETag as the object that was seen, so `IfMatch` lets it pass. Only
  // the condition on the source's date refuses the copy, which is why the test waits for the next
  // second.
  test.each([
    ['before the rights are read', 'GetObjectAcl', 'new'],
    ['before the copy', 'CopyObject', 'new'],
    ['before the copy, with the same content,', 'CopyObject', 'old'],
  ])('leaves alone what another client writes %s', async (_, operation, content) => {
    await put(old);
    await nextSecond();
    expect(await during(operation, 0, () => put({ ...newer, Body: content }))).toMatchObject(changed);
    expect(await look()).toEqual({ ...untouched, content });
  });

  test('is done once when its answer is lost', async () => {
    await put(old);
    await nextSecond();
    // S3 makes the copy, but its answer never arrives and the request is repeated. The repetition
    // must be refused and the first copy recognised: with versions there are then two, the `put`
    // and one copy, where a second copy would make three.
    aws.fault('CopyObject', { cutReplyAfter: 0, times: 1 });
    expect(await rewrite()).toEqual({});
    expect(await look()).toEqual(rewritten);
    expect(await countVersions()).toBe(hasVersions ? 2 : 1);
  });

  test('is found after a lost answer in whatever form S3 tells its metadata', async () => {
    await put({ ...old, Metadata: { city: '=?UTF-8?B?S8O2bG4=?=' } });
    // Stands for the finished copy, with the metadata told in the other encoding. 'new' has three
    // bytes like 'old', so the length fits, while its other ETag has the repetition refused. The
    // metadata must then be compared as read, not as spelled.
    const told = {
      ...old,
      Body: 'new',
      ContentType: 'text/html',
      Metadata: { city: '=?UTF-8?Q?K=C3=B6ln?=' },
    };
    aws.fault('CopyObject', { cutReplyAfter: 0, times: 1 });
    expect(await during(laterThan('CopyObject'), 0, () => put(told))).toEqual({});
  });

  test.each([
    ['AWS', undefined],
    ['a server that overlooks conditions', () => aws.endpoint],
  ])('leaves alone what another client writes after the lost answer of %s', async (_, endpoint) => {
    session.signIn(aws.credentials, endpoint?.());
    await put(old);
    aws.fault('CopyObject', { cutReplyAfter: 0, times: 1 });
    // The other client writes just before the first request about the object that follows the
    // copy. `newer` has another type and so cannot pass for the lost copy. Where the server
    // ignores conditions, the look before repeating has to notice it.
    const repeated = during(laterThan('CopyObject'), 0, () => put(newer), { ignoreConditions: !!endpoint });
    expect(await repeated).toMatchObject(changed);
    expect(await look()).toEqual(untouched);
  });

  test('does not take a header for removed that is still there', async () => {
    await put(old);
    // Without `times` each attempt fails, and after several the code looks whether the copy was
    // made after all. The header is 'no-cache' before and now, so it does not count as removed,
    // and the error comes through.
    aws.fault('CopyObject', { status: 503, code: 'SlowDown' });
    const removal = rewriteObject(
      () => session.clients.getClient(),
      page,
      () => ({ CacheControl: '' }),
    );
    await expect(removal).rejects.toMatchObject({ name: 'SlowDown' });
  });

  describe('on a server of the user', () => {
    beforeEach(() => {
      session.signIn(aws.credentials, aws.endpoint);
      // Each request with an `if-match` header is refused as not implemented, so a rewrite can
      // only succeed without that condition.
      aws.fault({ headers: { 'if-match': /./ } }, { status: 501, code: 'NotImplemented' });
    });

    test('leaves alone what another client writes, also without conditions', async () => {
      await put(old);
      // The write falls between the first look at the object and the copy. The check right before
      // copying finds it, so no CopyObject is sent at all.
      expect(await during('GetObjectTagging', 0, () => put(newer))).toMatchObject(changed);
      expect(aws.requests('CopyObject')).toEqual([]);
      expect(await look()).toEqual(untouched);
    });

    const lose = () => aws.client().send(new DeleteObjectTaggingCommand(address));

    test('writes tags again that got lost', async () => {
      await put(old);
      // The first reading of the tags, before the copy, passes. The second comes after it and
      // finds them gone, as if the server had not copied them.
      expect(await during('GetObjectTagging', 1, lose)).toEqual({});
      expect(await look()).toEqual(rewritten);
      aws.fault('PutObjectTagging', { status: 403, code: 'AccessDenied', message: 'No tags' });
      expect(await during('GetObjectTagging', 1, lose)).toEqual({
        warning: 'Its tags were lost, and could not be written again (No tags).',
      });
    });

    test('gives the tags to no other object', async () => {
      await put(old);
      const replace = async () => {
        await lose();
        await put({ Body: 'new', ContentType: 'text/html', CacheControl: 'no-cache' });
      };
      const warning =
        'Its tags were lost, and could not be written again (another object has taken its place).';
      // With versions the copy still exists beneath the newer object and can be given its tags
      // there. Without them it has been replaced, and the newer object must not inherit its tags.
      expect(await during('GetObjectTagging', 1, replace)).toEqual(hasVersions ? {} : { warning });
      expect(await look()).toMatchObject({ content: 'new', tags: [] });
    });
  });
});

test('costs no older version while the bucket keeps no new ones', async () => {
  // Written before versioning, this becomes the version 'null'. A copy in a suspended bucket would
  // take its place, so the rewrite is refused until that version is deleted.
  await put({ Body: 'oldest' });
  await keepVersions();
  await put(old);
  await keepVersions('Suspended');
  await expect(rewrite()).rejects.toMatchObject({ code: 'VersioningSuspended' });
  expect(await countVersions()).toBe(2);
  await aws.client().send(new DeleteObjectCommand({ ...address, VersionId: 'null' }));
  expect(await rewrite()).toEqual({});
  expect(await look()).toEqual(rewritten);
});

test('is for the object alone that was seen', async () => {
  await keepVersions();
  const { VersionId: versionId, ETag: expectedETag } = await put(old);
  // The same content gives the same ETag, so only the version id tells this object from the first.
  await put({ Body: 'old', ContentType: 'text/y' });
  await expect(rewrite({ versionId })).rejects.toMatchObject(changed);
  await put({ Body: 'new' });
  await expect(rewrite({ expectedETag })).rejects.toMatchObject(changed);
  expect(aws.requests('CopyObject')).toEqual([]);
});

describe('the rights of others', () => {
  const denied = { status: 403, code: 'AccessDenied', message: 'Access Denied' };

  test('are not lost by a user who may not set them', async () => {
    await put(old);
    // Set after the `put`, which sends an `x-amz-acl` header too. From here on a copy that repeats
    // the canned ACL is denied.
    aws.fault({ headers: { 'x-amz-acl': /./ } }, denied);
    await expect(rewrite()).rejects.toMatchObject({
      code: 'AccessDenied',
      message:
        'The object was left as it is: this profile may not write it, or not give it its access rights (ACL) again. Check s3:PutObject, s3:PutObjectAcl and Block Public Access. (Access Denied)',
    });
    expect(await look()).toEqual({ ...rewritten, type: 'text/x' });
  });

  test.each([
    [503, 'SlowDown'],
    [400, 'ExpiredToken'],
  ])('are not lost because they could not be read at the moment: %i %s', async (status, code) => {
    await put(old);
    // Only a denial lets a rewrite go on without the rights; other errors have to end it before
    // the copy.
    aws.fault('GetObjectAcl', { status, code });
    await expect(rewrite()).rejects.toMatchObject({ name: code });
    expect(aws.requests('CopyObject')).toEqual([]);
  });

  test('hold nobody up who may not read them', async () => {
    await put(old);
    aws.fault('GetBucketOwnershipControls', denied);
    aws.fault('GetObjectAcl', denied);
    expect(await rewrite()).toEqual({
      warning:
        'Not everybody can read it any more: its access rights (ACL) could not be read, and were lost.',
    });
    // The first rewrite has already cost the public access, so there is nothing left to warn of.
    expect(await rewrite()).toEqual({});
  });

  test('are left out where S3 ignores and refuses them', async () => {
    await put(old);
    const PublicAccessBlockConfiguration = { BlockPublicAcls: true, IgnorePublicAcls: true };
    await aws
      .client()
      .send(new PutPublicAccessBlockCommand({ Bucket: 'photos', PublicAccessBlockConfiguration }));
    // A copy that still carried the ACL would be denied here, so the empty answer proves that it
    // was left out.
    aws.fault({ headers: { 'x-amz-acl': /./ } }, denied);
    expect(await rewrite()).toEqual({});
  });

  test.each([
    ['BucketOwnerEnforced', ['HeadObject', 'CopyObject', 'HeadObject', 'CopyObject']],
    [
      'BucketOwnerPreferred',
      ['HeadObject', 'GetObjectAcl', 'CopyObject', 'HeadObject', 'GetObjectAcl', 'CopyObject'],
    ],
  ] as const)('are asked for as far as needed where the setting is %s', async (ObjectOwnership, requests) => {
    const OwnershipControls = { Rules: [{ ObjectOwnership }] };
    await aws.client().send(new PutBucketOwnershipControlsCommand({ Bucket: 'photos', OwnershipControls }));
    // Written without an ACL, since `BucketOwnerEnforced` would refuse one.
    await put({ Body: 'old' });
    const run = beginRewriting();
    for (const ContentType of ['text/x', 'text/y']) {
      await rewriteObject(
        () => session.clients.getClient(),
        page,
        () => ({ ContentType }),
        run,
      );
    }
    const [first, ...others] = requests;
    // The shared `run` asks for the bucket's setting once, after the first HeadObject, and
    // remembers it for the second rewrite.
    expect(aws.requests().map(({ operation }) => operation)).toEqual([
      first,
      'GetBucketOwnershipControls',
      ...others,
    ]);
  });
});
