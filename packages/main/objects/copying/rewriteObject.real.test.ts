/*
 * Tests `rewriteObject` against a local S3 server: that it changes the content type and nothing
 * else, and that it gives way to a newer object. Each test starts from an erased server with a
 * fresh bucket and session. A test writes an object, rewrites it, and compares all that can be
 * read back. For the races, one request of the rewrite is held back while another client writes.
 */
import {
  CreateBucketCommand,
  GetObjectAclCommand,
  GetObjectCommand,
  GetObjectTaggingCommand,
  HeadObjectCommand,
  PutBucketVersioningCommand,
  PutObjectCommand,
  type PutObjectCommandInput,
} from '@aws-sdk/client-s3';
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { type LocalAws, type Match, startLocalAws } from '../../../../test/aws/index.ts';
import { TestSession } from '../../testSession.ts';
import type { ObjectHead } from '../findObject.ts';
import { repeatHeaders } from './repeatHeaders.ts';
import { type RewriteTarget, rewriteObject } from './rewriteObject.ts';

/**
 * The blank, the umlaut and the plus must be encoded in the copy source, while the slash must
 * stay: "photos/a%20b/%C3%BC%2B.html".
 */
const page = { bucketName: 'photos', key: 'a b/ü+.html' };
const address = { Bucket: page.bucketName, Key: page.key };
const owner = 'id=75aa57f09aa0c8caeab4f8c24e99d10f8e7faeebf76c078efc7c6caea54ba06a';
const everybody = 'uri=http://acs.amazonaws.com/groups/global/AllUsers';
let aws: LocalAws;
let session: TestSession;

beforeAll(async () => {
  aws = await startLocalAws();
  for (const [name, value] of Object.entries(aws.env)) vi.stubEnv(name, value);
});
beforeEach(async () => {
  await aws.erase();
  // With the default ownership S3 turns ACLs off and would refuse the public one used below.
  await aws.client().send(new CreateBucketCommand({ Bucket: 'photos', ObjectOwnership: 'ObjectWriter' }));
  session = new TestSession(aws.credentials);
});
afterEach(() => {
  session[Symbol.dispose]();
  aws.reset();
});
afterAll(async () => {
  vi.unstubAllEnvs();
  await aws.stop();
});

/**
 * `ExpiresString` goes through the middleware because a value such as "0" is no date, which the
 * command's own member would need.
 */
const put = (more: Partial<PutObjectCommandInput>, ExpiresString?: string) => {
  const command = new PutObjectCommand({ ...address, ...more });
  command.middlewareStack.use(repeatHeaders({ ExpiresString } as ObjectHead));
  return aws.client().send(command);
};
/** All that others see of the object. */
const look = async () => {
  const client = aws.client();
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
 * Differs from `old` in the type alone. The canned "public-read" shows up as two grants, and
 * `expires` is the text handed to `put` beside it.
 */
const rewritten = {
  content: 'old',
  type: 'text/html',
  cache: 'no-cache',
  expires: '0',
  metadata: { by: 'Ada' },
  tags: ['a=1'],
  rights: [`FULL_CONTROL ${owner}`, `READ ${everybody}`],
};
/**
 * Returns only the content type, so the other headers must come from the object that was found.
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
/** Does something while a request is held back. */
async function during(match: Match, work: () => Promise<unknown>, after = 0) {
  const done = Promise.withResolvers<void>();
  aws.fault(match, { after, times: 1, delay: done.promise });
  // Not awaited yet, since it cannot finish while the request is held. Catching at once turns a
  // refusal into a value that the test can compare.
  const outcome = rewrite().catch((error) => error);
  // Waits until the held request has been sent, so the rewrite has already looked at the old
  // object when the other client writes.
  await expect.poll(() => aws.requests(match).length).toBe(after + 1);
  await work();
  done.resolve();
  return await outcome;
}
/** S3 tells by whole seconds when an object was written. */
const nextSecond = async () => {
  const { LastModified } = await aws.client().send(new HeadObjectCommand(address));
  // An object written at 5.9 seconds is dated 5, so a write at 5.95 would carry the same date and
  // seem unchanged. Once more than 1000 ms have passed since that date, the next write gets a
  // later one.
  await expect.poll(() => Date.now() - LastModified!.getTime(), { timeout: 3000 }).toBeGreaterThan(1000);
};

test('changes what it is to change, and nothing else', async () => {
  await put(old, '0');
  expect(await rewrite()).toEqual({});
  expect(await look()).toEqual(rewritten);
  // Explicit grants replace the canned ACL, as S3 does not take both in one request. Two grantees
  // in one header must come back as two grants, and "aunt" must keep both of hers.
  const grants = { GrantFullControl: owner, GrantRead: 'id=friend, id=aunt', GrantReadACP: 'id=aunt' };
  await put({ ...old, ACL: undefined, ...grants });
  expect(await rewrite()).toEqual({});
  expect((await look()).rights).toEqual([
    `FULL_CONTROL ${owner}`,
    'READ id=friend',
    'READ id=aunt',
    'READ_ACP id=aunt',
  ]);
});

// While versions are suspended, the newer object replaces the "null" version; when enabled, it is
// put on top of the old one. It must win either way.
describe.each(['Suspended', 'Enabled'] as const)('with versions %s', (Status) => {
  beforeEach(() =>
    aws
      .client()
      .send(new PutBucketVersioningCommand({ Bucket: 'photos', VersioningConfiguration: { Status } })),
  );

  // The first two rows write other content, which changes the ETag. The third writes the same
  // body, so the ETag stays and only the date gives the newer object away.
  test.each([
    ['another client', 'GetObjectAcl', { Body: 'new', ContentType: 'text/y', Tagging: 'b=2' }],
    ['another client', 'CopyObject', { Body: 'new', ContentType: 'text/y', Tagging: 'b=2' }],
    ['one that only changes metadata', 'CopyObject', { Body: 'old', ContentType: 'text/y', Tagging: 'b=2' }],
  ])('leaves alone what %s writes before its %s', async (_, operation, newer) => {
    await put(old);
    await nextSecond();
    expect(await during(operation, () => put(newer))).toMatchObject(changed);
    // No trace of the old object may be left: neither its metadata and tags nor the right of
    // everybody to read it.
    expect(await look()).toEqual({
      content: newer.Body,
      type: 'text/y',
      metadata: {},
      tags: ['b=2'],
      rights: [`FULL_CONTROL ${owner}`],
    });
  });
});
