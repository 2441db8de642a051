/*
 * Sends real SDK commands, presigned URLs and plain HTTP requests to one local AWS server and
 * compares the replies with what S3, STS and SQS are expected to answer. The server starts once
 * for all tests and is erased before each, which then finds two fresh buckets in different
 * Regions. Most expected failures go through a helper that turns a rejected command into a small
 * object and a successful one into "done", so both can be compared as values. The access keys
 * outlive the erasing, and one of them is changed by a test.
 */
import { hash } from 'node:crypto';
import http from 'node:http';
import {
  CompleteMultipartUploadCommand,
  type CompleteMultipartUploadCommandInput,
  CopyObjectCommand,
  type CopyObjectCommandInput,
  CreateBucketCommand,
  CreateMultipartUploadCommand,
  DeleteBucketCommand,
  DeleteBucketMetricsConfigurationCommand,
  DeleteObjectCommand,
  DeleteObjectsCommand,
  GetBucketAclCommand,
  GetBucketLifecycleConfigurationCommand,
  GetBucketLocationCommand,
  GetBucketPolicyStatusCommand,
  GetObjectCommand,
  GetObjectTaggingCommand,
  GetObjectTorrentCommand,
  HeadBucketCommand,
  HeadObjectCommand,
  ListBucketMetricsConfigurationsCommand,
  ListBucketsCommand,
  ListObjectsV2Command,
  ListObjectVersionsCommand,
  type ListObjectVersionsCommandInput,
  PutBucketAclCommand,
  PutBucketLifecycleConfigurationCommand,
  PutBucketMetricsConfigurationCommand,
  PutBucketNotificationConfigurationCommand,
  PutBucketOwnershipControlsCommand,
  PutBucketPolicyCommand,
  PutBucketVersioningCommand,
  PutObjectAclCommand,
  PutObjectCommand,
  PutObjectLegalHoldCommand,
  PutPublicAccessBlockCommand,
  RestoreObjectCommand,
  S3Client,
  type S3ClientConfig,
  UploadPartCommand,
} from '@aws-sdk/client-s3';
import { CreateQueueCommand, ReceiveMessageCommand, SQSClient } from '@aws-sdk/client-sqs';
import { getSignedUrl } from '@aws-sdk/s3-request-presigner';
import { afterAll, beforeEach, expect, test } from 'vitest';
import { type AccessKey, startLocalAws } from './index.ts';

/**
 * The server gets this very object, and the test of keys later sets its `expiration` to make the
 * server refuse it. Nothing sets it back, so tests after that one cannot sign with it.
 */
const temporary: AccessKey = {
  accessKeyId: 'ASIATEMPORARYKEY0000',
  secretAccessKey: 'temporary',
  sessionToken: 'token/for+tests=',
};
/**
 * Belongs to an account of its own, which must not see the buckets that `client` creates.
 */
const otherAccount: AccessKey = {
  accessKeyId: 'AKIAOTHERACCOUNT0000',
  secretAccessKey: 'other',
  account: '222222222222',
};
const aws = await startLocalAws({ accessKeys: [temporary, otherAccount] });
const { credentials } = aws;
/**
 * One attempt only, so that the first failure reaches the test instead of being retried. `config`
 * comes last and can replace any of the defaults.
 */
const clientWith = (config: S3ClientConfig = {}) =>
  new S3Client({ endpoint: aws.endpoint, region: aws.region, credentials, maxAttempts: 1, ...config });
const client = clientWith();
const Bucket = 'here';

// Tests that list buckets count on exactly these two, "here" in the client's Region and "ireland"
// in another one.
beforeEach(async () => {
  await aws.erase();
  await client.send(new CreateBucketCommand({ Bucket }));
  await client.send(
    new CreateBucketCommand({
      Bucket: 'ireland',
      CreateBucketConfiguration: { LocationConstraint: 'eu-west-1' },
    }),
  );
});
afterAll(() => aws.stop());

/** What a test wants to know of a failure. */
const failureOf = (sent: Promise<unknown>) =>
  sent.then(
    () => 'done',
    ({ name, $metadata, $response, Region, Endpoint }) => ({
      name,
      status: $metadata?.httpStatusCode,
      region: $response?.headers['x-amz-bucket-region'],
      ...(Region && { Region }),
      ...(Endpoint && { Endpoint }),
    }),
  );

test("sends requests for another Region's bucket there, as S3 does", async () => {
  const toIreland = { Bucket: 'ireland' };
  // toEqual also fails on properties that are not named here, so this reply must not carry a
  // `Region`.
  expect(await failureOf(client.send(new ListObjectsV2Command(toIreland)))).toEqual({
    name: 'PermanentRedirect',
    status: 301,
    region: 'eu-west-1',
    Endpoint: 'ireland.s3.eu-west-1.amazonaws.com',
  });
  // The reply to a HEAD request has no body, so only the status and the header can tell where the
  // bucket is.
  expect(await failureOf(client.send(new HeadBucketCommand(toIreland)))).toMatchObject({
    status: 301,
    region: 'eu-west-1',
  });
  expect(await client.send(new GetBucketLocationCommand(toIreland))).toMatchObject({
    LocationConstraint: 'eu-west-1',
  });
  expect(await failureOf(clientWith({ region: 'eu-west-1' }).send(new ListObjectsV2Command(toIreland)))).toBe(
    'done',
  );

  // With the bucket in the host name, http://ireland.localhost:…
  const lookup: http.AgentOptions['lookup'] = (_host, _options, found) =>
    found(null, [{ address: '127.0.0.1', family: 4 }]);
  // For an endpoint that is an IP address the SDK puts the bucket in the path, hence the change to
  // "localhost". The lookup answers each host name with the local address, so "ireland.localhost"
  // needs no DNS.
  const inHost = clientWith({
    endpoint: aws.endpoint.replace('127.0.0.1', 'localhost'),
    requestHandler: { httpAgent: new http.Agent({ lookup }) },
  });
  expect(await failureOf(inHost.send(new ListObjectsV2Command({ Bucket })))).toBe('done');
  // The same mistake as above gets another answer here: with the bucket in the host name, the
  // error complains of the signature's Region and names the right one in its body, and there is no
  // redirect.
  expect(await failureOf(inHost.send(new ListObjectsV2Command(toIreland)))).toEqual({
    name: 'AuthorizationHeaderMalformed',
    status: 400,
    region: 'eu-west-1',
    Region: 'eu-west-1',
  });
});

test('notices that a bucket has moved to another Region', async () => {
  const moving = { Bucket: 'moving' };
  // The bucket is created and moved through a client of its own, so `client` can learn of the move
  // only from a reply.
  const prepare = aws.client();
  await prepare.send(new CreateBucketCommand(moving));
  // A first success matters: the second request must report the new Region even though the same
  // client has just reached the bucket in the old one.
  expect(await failureOf(client.send(new HeadBucketCommand(moving)))).toBe('done');
  await prepare.send(new DeleteBucketCommand(moving));
  await prepare.send(
    new CreateBucketCommand({ ...moving, CreateBucketConfiguration: { LocationConstraint: 'eu-north-1' } }),
  );
  expect(await failureOf(client.send(new HeadBucketCommand(moving)))).toMatchObject({ region: 'eu-north-1' });
  await prepare.send(new DeleteBucketCommand(moving));
});

test('lists buckets in pages with their Regions', async () => {
  // The page size of one forces a second page. Buckets come in order of name, so "here" precedes
  // "ireland".
  const first = await client.send(new ListBucketsCommand({ MaxBuckets: 1 }));
  expect(first.Buckets).toMatchObject([{ Name: 'here', BucketRegion: 'us-east-1' }]);
  // Without MaxBuckets the rest fits on this page, which therefore must not offer another token.
  const second = await client.send(new ListBucketsCommand({ ContinuationToken: first.ContinuationToken }));
  expect(second.Buckets).toMatchObject([{ Name: 'ireland', BucketRegion: 'eu-west-1' }]);
  expect(second.ContinuationToken).toBeUndefined();
});

test('keeps to the conditions on a copy', async () => {
  // The blank, the plus and the umlaut make sure that the encoded CopySource is decoded to the
  // right key.
  const { ETag } = await client.send(new PutObjectCommand({ Bucket, Key: 'from/ü +', Body: 'new' }));
  await client.send(new PutObjectCommand({ Bucket, Key: 'taken', Body: 'old' }));
  const [yesterday, tomorrow] = [-1, 1].map((days) => new Date(Date.now() + days * 86_400_000));
  // Pairs conditions with the expected outcome. The CopySource conditions look at the source, the
  // others at the target. A matching ETag outweighs a date that would fail by itself, as the
  // seventh case shows, and IfMatch on a target that does not exist gives NoSuchKey.
  const cases: [Partial<CopyObjectCommandInput>, string][] = [
    [{ CopySourceIfMatch: ETag }, 'done'],
    [{ CopySourceIfMatch: '"other"' }, 'PreconditionFailed'],
    [{ CopySourceIfNoneMatch: ETag }, 'PreconditionFailed'],
    [{ CopySourceIfModifiedSince: yesterday }, 'done'],
    [{ CopySourceIfModifiedSince: tomorrow }, 'PreconditionFailed'],
    [{ CopySourceIfUnmodifiedSince: yesterday }, 'PreconditionFailed'],
    [{ CopySourceIfMatch: ETag, CopySourceIfUnmodifiedSince: yesterday }, 'done'],
    [{ IfNoneMatch: '*' }, 'done'],
    [{ IfNoneMatch: '*', Key: 'taken' }, 'PreconditionFailed'],
    [{ IfMatch: '"other"', Key: 'taken' }, 'PreconditionFailed'],
    [{ IfMatch: ETag }, 'NoSuchKey'],
  ];
  const CopySource = `${Bucket}/${encodeURIComponent('from/ü +')}`;
  const outcomes = [];
  for (const [index, [conditions]] of cases.entries()) {
    // Each case has a target of its own, so no copy creates the object that another one checks
    // for. The conditions come last, which lets `Key: 'taken'` replace the numbered key.
    const copy = new CopyObjectCommand({ Bucket, Key: `copy ${index}`, CopySource, ...conditions });
    const failure = await failureOf(client.send(copy));
    outcomes.push([conditions, typeof failure === 'string' ? failure : failure.name]);
  }
  // The outcomes have the shape of the cases, so one comparison shows all differences together
  // with their conditions.
  expect(outcomes).toEqual(cases);
  // A refused copy must not have touched its target.
  const taken = await client.send(new GetObjectCommand({ Bucket, Key: 'taken' }));
  expect(await taken.Body!.transformToString()).toBe('old');
});

test('deletes of many objects only those that are still as they were', async () => {
  // The ampersand and the angle brackets must be escaped in the XML of the request and of the
  // reply.
  const [kept, gone] = ['deleted/ü & <kept>', 'deleted/gone'];
  for (const Key of [kept, gone]) await client.send(new PutObjectCommand({ Bucket, Key, Body: 'old' }));
  // Both objects hold "old" and so have the same ETag. Writing "new" to the first makes that ETag
  // stale for it, while it still fits the second.
  const { ETag } = await client.send(new HeadObjectCommand({ Bucket, Key: gone }));
  await client.send(new PutObjectCommand({ Bucket, Key: kept, Body: 'new' }));
  const Objects = [kept, gone, 'deleted/never'].map((Key) => ({ Key, ETag }));
  // The request as a whole succeeds although two of its three keys fail; those are reported one by
  // one in `Errors`.
  const { Deleted, Errors } = await client.send(new DeleteObjectsCommand({ Bucket, Delete: { Objects } }));
  expect(Deleted).toMatchObject([{ Key: gone }]);
  expect(Errors?.map(({ Key, Code }) => [Key, Code])).toEqual([
    [kept, 'PreconditionFailed'],
    ['deleted/never', 'NoSuchKey'],
  ]);
  const { Contents } = await client.send(new ListObjectsV2Command({ Bucket, Prefix: 'deleted/' }));
  expect(Contents).toMatchObject([{ Key: kept }]);
});

test('joins an upload only when it has the expected size, and replaces the expected object', async () => {
  const upload = { Bucket, Key: 'joined' };
  const replaced = await client.send(new PutObjectCommand({ ...upload, Body: 'old' }));
  const checksums = { ChecksumAlgorithm: 'CRC32' } as const;
  const { UploadId } = await client.send(new CreateMultipartUploadCommand({ ...upload, ...checksums }));
  // The body has five bytes, which is why a size of 4 is refused below and 5 is accepted.
  const part = { ...upload, ...checksums, UploadId, PartNumber: 1, Body: 'hello' };
  const { ETag } = await client.send(new UploadPartCommand(part));
  // Called three times with the same UploadId. The two refused calls must leave the upload and its
  // part in place, or the last one could not succeed.
  const complete = (more: Partial<CompleteMultipartUploadCommandInput>) =>
    client.send(
      new CompleteMultipartUploadCommand({
        ...upload,
        UploadId,
        MultipartUpload: { Parts: [{ PartNumber: 1, ETag }] },
        ...more,
      }),
    );
  expect(await failureOf(complete({ MpuObjectSize: 4 }))).toMatchObject({
    name: 'InvalidRequest',
    status: 400,
  });
  const name = 'PreconditionFailed';
  expect(await failureOf(complete({ IfMatch: '"other"' }))).toMatchObject({ name, status: 412 });
  // The ETag is that of the object written first, which is still there because nothing has been
  // joined yet. This bucket has no versioning, so the reply must not name a version.
  expect(await complete({ MpuObjectSize: 5, IfMatch: replaced.ETag })).not.toHaveProperty('VersionId');
  // It is that of the parts' checksums, and cannot be compared with a whole object's.
  const joined = await client.send(new HeadObjectCommand({ ...upload, ChecksumMode: 'ENABLED' }));
  // The suffix counts the parts, of which there is one.
  expect(joined.ChecksumCRC32).toMatch(/-1$/);
});

test('writes nothing whose MD5 is another one than was announced', async () => {
  // Announces the MD5 of `of`, which is the body itself unless a test passes another text.
  const put = (Body: string, of = Body) => {
    const ContentMD5 = hash('md5', of, 'base64');
    return failureOf(client.send(new PutObjectCommand({ Bucket, Key: 'note', Body, ContentMD5 })));
  };
  expect(await put('right')).toBe('done');
  // Tries a short body, an empty one and one of a million bytes, each announced with the MD5 of
  // "right".
  for (const body of ['wrong', '', 'x'.repeat(1e6)])
    expect(await put(body, 'right')).toMatchObject({ name: 'BadDigest', status: 400 });
  // The first text must have survived the three refused writes to the same key.
  const { Body } = await client.send(new GetObjectCommand({ Bucket, Key: 'note' }));
  expect(await Body!.transformToString()).toBe('right');
});

test('refuses keys and signatures that do not hold', async () => {
  // Answers "done", or status and name in one string such as "403 InvalidAccessKeyId".
  const outcome = async (keys: S3ClientConfig['credentials']) => {
    const failure = await failureOf(clientWith({ credentials: keys! }).send(new ListBucketsCommand()));
    return typeof failure === 'string' ? failure : `${failure.status} ${failure.name}`;
  };
  expect(await outcome({ ...credentials, accessKeyId: 'AKIANOBODY' })).toBe('403 InvalidAccessKeyId');
  expect(await outcome({ ...credentials, secretAccessKey: 'wrong' })).toBe('403 SignatureDoesNotMatch');
  // This must come before the expiration is set, while the key still holds.
  expect(await outcome(temporary)).toBe('done');
  expect(await outcome({ ...temporary, sessionToken: 'wrong' })).toBe('400 InvalidToken');
  // Changes the object that the server was started with, so from now on the server takes this key
  // for expired.
  temporary.expiration = new Date();
  // The client gets a copy without the expiration, so that it signs and sends as usual and the
  // refusal comes from the server.
  expect(await outcome({ ...temporary, expiration: undefined! })).toBe('400 ExpiredToken');
  // A plain fetch carries no signature at all.
  expect((await fetch(`${aws.endpoint}/${Bucket}/unsigned`, { method: 'PUT', body: 'x' })).status).toBe(403);
});

test('checks presigned URLs', async () => {
  // These characters are easily encoded in different ways by the signer and the server, and any
  // difference breaks the signature.
  const Key = 'a b+ü/(1).txt';
  const put = await getSignedUrl(client, new PutObjectCommand({ Bucket, Key }));
  expect((await fetch(put, { method: 'PUT', body: 'hello' })).status).toBe(200);
  // The disposition becomes a signed query parameter, so its quotes and blank have to survive the
  // check as well.
  const get = new GetObjectCommand({
    Bucket,
    Key,
    ResponseContentDisposition: 'attachment; filename="a b.txt"',
  });
  const url = await getSignedUrl(client, get);
  expect(await (await fetch(url)).text()).toBe('hello');
  // Changes the path after signing. ".txt?" occurs only where the path ends, as the file name in
  // the query is followed by an encoded quote.
  expect((await fetch(url.replace('.txt?', '.png?'))).status).toBe(403);
  // Signed a minute ago for 30 seconds, so it ran out half a minute ago.
  const old = await getSignedUrl(client, get, { signingDate: new Date(Date.now() - 60_000), expiresIn: 30 });
  expect((await fetch(old)).status).toBe(403);
});

test('knows the keys that STS hands out, and keeps accounts apart', async () => {
  // Sent as a plain form without a signature, since the caller has no keys yet and identifies
  // itself by the web identity token.
  const body = new URLSearchParams({
    Action: 'AssumeRoleWithWebIdentity',
    Version: '2011-06-15',
    RoleArn: 'arn:aws:iam::333333333333:role/guest',
    RoleSessionName: 'test',
    WebIdentityToken: 'x',
  });
  const xml = await (await fetch(aws.endpoint, { method: 'POST', body })).text();
  // Takes the text between a pair of tags, and throws if the reply lacks them.
  const text = (name: string) => new RegExp(`<${name}>(.*)</${name}>`).exec(xml)![1]!;
  const guest = {
    accessKeyId: text('AccessKeyId'),
    secretAccessKey: text('SecretAccessKey'),
    sessionToken: text('SessionToken'),
  };
  // The guest's role is in a third account. Neither account owns a bucket, and neither may see the
  // two that exist before each test.
  for (const keys of [guest, otherAccount])
    expect(await clientWith({ credentials: keys }).send(new ListBucketsCommand())).toMatchObject({
      Buckets: [],
    });
});

test('keeps settings that moto does not know, and refuses what it would mistake', async () => {
  // The ampersand in the prefix must come back unchanged from the XML.
  const MetricsConfiguration = { Id: 'all', Filter: { Prefix: 'a&b' } };
  const list = async () =>
    (await client.send(new ListBucketMetricsConfigurationsCommand({ Bucket }))).MetricsConfigurationList;
  await client.send(new PutBucketMetricsConfigurationCommand({ Bucket, Id: 'all', MetricsConfiguration }));
  expect(await list()).toEqual([MetricsConfiguration]);
  await client.send(new DeleteBucketMetricsConfigurationCommand({ Bucket, Id: 'all' }));
  // The SDK leaves the list undefined, not empty, when the reply has no entries.
  expect(await list()).toBeUndefined();
  expect(await failureOf(client.send(new GetObjectTorrentCommand({ Bucket, Key: 'a' })))).toMatchObject({
    name: 'NotImplemented',
  });
});

/**
 * A valid policy that lets everybody read. The tests below replace single fields of it.
 */
const statement = {
  Effect: 'Allow',
  Principal: '*',
  Action: 's3:GetObject',
  Resource: `arn:aws:s3:::${Bucket}/*`,
};
/**
 * A narrow range of addresses, which keeps a policy for all principals from counting as public.
 */
const office = { IpAddress: { 'aws:SourceIp': '192.0.2.0/24' } };
/**
 * A string is sent as it stands, for policies that are broken as a whole. An object replaces
 * fields of `statement`, and a field set to undefined disappears, because JSON.stringify leaves it
 * out: `{ Effect: undefined }` sends a statement without an effect.
 */
const putPolicy = (change: object | string) => {
  const Statement = [{ ...statement, ...Object(change) }];
  const Policy = typeof change === 'string' ? change : JSON.stringify({ Version: '2012-10-17', Statement });
  return client.send(new PutBucketPolicyCommand({ Bucket, Policy }));
};

// Each row holds a change and the message it must cause, or undefined if the policy is to be
// accepted.
test.each<[object | string, string | undefined]>([
  [{}, undefined],
  [{ Principal: { AWS: ['123456789012', 'arn:aws:iam::123456789012:role/ann'] } }, undefined],
  [{ Principal: undefined, NotPrincipal: { Service: 'cloudfront.amazonaws.com' } }, undefined],
  [{ Condition: { 'ForAnyValue:StringNotLikeIfExists': { 'aws:Referer': 'x' } } }, undefined],
  ['policy', "Policies must be valid JSON and the first byte must be '{'"],
  ['{"Version":"2012-10-18","Statement":[]}', 'The policy must contain a valid version string'],
  ['{"Version":"2012-10-17"}', 'Missing required field Statement'],
  [{ Effect: undefined }, 'Missing required field Effect'],
  [{ Action: undefined }, 'Missing required field Action'],
  [{ Principal: { AWS: 'arn:aws:iam::ACCOUNT_ID:role/ann' } }, 'Invalid principal in policy'],
  [{ Resource: 'arn:aws:s3:::YOUR-BUCKET/*' }, 'Policy has invalid resource'],
  [{ Resource: `arn:aws-cn:s3:::${Bucket}/*` }, 'Policy has invalid resource'],
  [{ Condition: { StringIs: { 'aws:Referer': 'x' } } }, 'Invalid Condition type : StringIs'],
])('takes the policies that S3 takes: %j', async (change, message) => {
  // Becomes undefined on success. `message && …` is undefined for the same rows, so one comparison
  // serves both outcomes.
  const failure = putPolicy(change).then(
    () => undefined,
    (error) => ({ name: error.name, message: error.message, status: error.$metadata.httpStatusCode }),
  );
  expect(await failure).toEqual(message && { name: 'MalformedPolicy', message, status: 400 });
});

test('lets Block Public Access refuse what everybody could use', async () => {
  const isPublic = async () =>
    (await client.send(new GetBucketPolicyStatusCommand({ Bucket }))).PolicyStatus?.IsPublic;
  const denied = { name: 'AccessDenied', status: 403 };
  const PublicAccessBlockConfiguration = { BlockPublicAcls: true, BlockPublicPolicy: true };
  // The public policy has to go in before the block is switched on, which would refuse it.
  await putPolicy({});
  expect(await isPublic()).toBe(true);
  await client.send(new PutPublicAccessBlockCommand({ Bucket, PublicAccessBlockConfiguration }));
  // Asking for an encrypted connection does not limit who may connect, so the policy still counts
  // as public.
  expect(
    await failureOf(putPolicy({ Condition: { Bool: { 'aws:SecureTransport': 'true' } } })),
  ).toMatchObject(denied);
  // A range of /0 covers all IPv4 addresses and therefore limits nothing.
  expect(
    await failureOf(putPolicy({ Condition: { IpAddress: { 'aws:SourceIp': '0.0.0.0/0' } } })),
  ).toMatchObject(denied);
  // Replaces the public policy from above, which is why the status then changes to false.
  expect(await failureOf(putPolicy({ Condition: office }))).toBe('done');
  expect(await isPublic()).toBe(false);

  const ACL = 'public-read';
  // The same right as the canned ACL gives, but spelled out as a grant to the group of all users.
  // Both forms must be refused.
  const GrantRead = 'uri="http://acs.amazonaws.com/groups/global/AllUsers"';
  expect(await failureOf(client.send(new PutBucketAclCommand({ Bucket, ACL })))).toMatchObject(denied);
  expect(await failureOf(client.send(new PutObjectCommand({ Bucket, Key: 'a', GrantRead })))).toMatchObject(
    denied,
  );
  expect(await failureOf(client.send(new PutBucketAclCommand({ Bucket, ACL: 'private' })))).toBe('done');
});

test('refuses ACLs where they are disabled', async () => {
  const Key = 'a';
  const enforce = () =>
    client.send(
      new PutBucketOwnershipControlsCommand({
        Bucket,
        OwnershipControls: { Rules: [{ ObjectOwnership: 'BucketOwnerEnforced' }] },
      }),
    );
  // Read before the ACL is changed. Owner and first grant are used again below to build an ACL for
  // the object.
  const { Owner, Grants } = await client.send(new GetBucketAclCommand({ Bucket }));
  await client.send(new PutBucketAclCommand({ Bucket, ACL: 'public-read' }));
  // Ownership cannot be enforced while the bucket's ACL still opens it to others, so the ACL goes
  // back to private first.
  expect(await failureOf(enforce())).toMatchObject({ name: 'InvalidBucketAclWithObjectOwnership' });
  await client.send(new PutBucketAclCommand({ Bucket, ACL: 'private' }));
  await enforce();

  const refusal = { name: 'AccessControlListNotSupported', status: 400 };
  // Without an argument no ACL is sent at all, which is a case of its own.
  const put = (ACL?: 'private' | 'bucket-owner-full-control') =>
    failureOf(client.send(new PutObjectCommand({ Bucket, Key, ...(ACL && { ACL }) })));
  // With ACLs disabled, a write may still name the one canned ACL that gives the bucket's owner
  // full control. Even "private" is refused.
  expect([await put(), await put('bucket-owner-full-control')]).toEqual(['done', 'done']);
  expect(await put('private')).toMatchObject(refusal);
  // Keeps owner and grantee and varies the permission alone, so the difference between the two
  // outcomes lies in that.
  const setGrants = (Permission: 'FULL_CONTROL' | 'READ') => {
    const AccessControlPolicy = { Owner, Grants: [{ ...Grants![0], Permission }] };
    return failureOf(client.send(new PutObjectAclCommand({ Bucket, Key, AccessControlPolicy })));
  };
  expect(await setGrants('FULL_CONTROL')).toBe('done');
  expect(await setGrants('READ')).toMatchObject(refusal);
});

test('keeps every part of the settings that moto half forgets, and names rules that come without a name', async () => {
  // The rule has no ID, and it uses settings that must all come back: the size filter, the number
  // of newer versions to keep and the minimum size for transitions.
  const settings = new PutBucketLifecycleConfigurationCommand({
    Bucket,
    TransitionDefaultMinimumObjectSize: 'varies_by_storage_class',
    LifecycleConfiguration: {
      Rules: [
        {
          Status: 'Enabled',
          Filter: { ObjectSizeGreaterThan: 1024 },
          NoncurrentVersionExpiration: { NoncurrentDays: 30, NewerNoncurrentVersions: 5 },
        },
      ],
    },
  });
  await client.send(settings);
  // The expectation is built from the command's own input, so it follows when the settings above
  // change.
  const { LifecycleConfiguration, ...wanted } = settings.input;
  const kept = await client.send(new GetBucketLifecycleConfigurationCommand({ Bucket }));
  // The ID can be any string, but the server has to supply one.
  expect(kept).toMatchObject({
    TransitionDefaultMinimumObjectSize: wanted.TransitionDefaultMinimumObjectSize,
    Rules: [{ ...LifecycleConfiguration?.Rules?.[0], ID: expect.any(String) }],
  });
});

test('keeps the old versions while versioning is suspended', async () => {
  // The line break in the key must survive XML as well as the header of the copy below.
  const old = { Bucket: 'suspended', Key: 'line\nbreak' };
  const setVersioning = (Status: 'Enabled' | 'Suspended') =>
    client.send(new PutBucketVersioningCommand({ ...old, VersioningConfiguration: { Status } }));
  await client.send(new CreateBucketCommand(old));
  await setVersioning('Enabled');
  const { VersionId } = await client.send(new PutObjectCommand({ ...old, Body: 'first' }));
  await setVersioning('Suspended');
  // While versioning is suspended, a write gets the version ID "null" and leaves "first" alone
  // under its own ID.
  await client.send(new PutObjectCommand({ ...old, Body: 'second' }));
  // The delete marker also takes the ID "null" and thereby replaces "second", so the list below
  // holds one version and one marker.
  expect(await client.send(new DeleteObjectCommand(old))).toMatchObject({
    VersionId: 'null',
    DeleteMarker: true,
  });
  const list = async () => {
    const { Versions, DeleteMarkers } = await client.send(new ListObjectVersionsCommand(old));
    return { Versions, DeleteMarkers };
  };
  expect(await list()).toMatchObject({
    Versions: [{ VersionId, IsLatest: false }],
    DeleteMarkers: [{ VersionId: 'null', IsLatest: true }],
  });
  // Five bytes are the length of "first", which can still be read by its version.
  expect(await client.send(new HeadObjectCommand({ ...old, VersionId }))).toMatchObject({ ContentLength: 5 });

  // Copies the old version over its own key. The copy becomes the "null" version in turn and
  // pushes out the delete marker, so no marker is left and both versions have the text "first".
  const CopySource = `${old.Bucket}/${encodeURIComponent(old.Key)}?versionId=${VersionId}`;
  await client.send(new CopyObjectCommand({ ...old, CopySource }));
  const { Versions, DeleteMarkers } = await list();
  expect(DeleteMarkers).toBeUndefined();
  expect(Versions).toMatchObject([
    { VersionId: 'null', IsLatest: true, Size: 5 },
    { VersionId, IsLatest: false },
  ]);
});

test('lists versions under names that XML cannot carry', async () => {
  // XML 1.0 has no way to write these control characters, so the listing must be asked for with
  // encoded names.
  const [Bucket, Prefix] = ['controls', 'a\u0001 +/'];
  await client.send(new CreateBucketCommand({ Bucket }));
  for (const name of ['b\u0002', 'c']) {
    await client.send(new PutObjectCommand({ Bucket, Key: Prefix + name, Body: '' }));
  }
  const scope = { Bucket, Prefix, EncodingType: 'url', MaxKeys: 1 } as const;
  // One key per page, so the second key is reached only through the marker. In the encoded names a
  // blank is "+" and a plus is "%2B".
  const { NextKeyMarker, ...first } = await client.send(new ListObjectVersionsCommand(scope));
  expect(first).toMatchObject({ Prefix: 'a%01+%2B/', Versions: [{ Key: 'a%01+%2B/b%02' }] });
  // The marker comes back encoded but has to be sent decoded. Plus signs must turn into blanks
  // first; after decoding, the real plus from "%2B" would become a blank too.
  const KeyMarker = decodeURIComponent(NextKeyMarker!.replaceAll('+', ' '));
  // The reply repeats the marker in encoded form, which makes it equal to the one from the first
  // page.
  expect(await client.send(new ListObjectVersionsCommand({ ...scope, KeyMarker }))).toMatchObject({
    KeyMarker: NextKeyMarker,
    Versions: [{ Key: 'a%01+%2B/c' }],
  });
  const folders = new ListObjectVersionsCommand({ Bucket, EncodingType: 'url', Delimiter: '/' });
  expect(await client.send(folders)).toMatchObject({ CommonPrefixes: [{ Prefix: 'a%01+%2B/' }] });
});

test('lists versions and delete markers in one row, the newest first, also over the ends of pages', async () => {
  const scope = { Bucket: 'rows' };
  await client.send(new CreateBucketCommand(scope));
  const VersioningConfiguration = { Status: 'Enabled' } as const;
  await client.send(new PutBucketVersioningCommand({ ...scope, VersioningConfiguration }));
  const histories: Record<string, string[]> = { a: [], b: [] };
  for (const [Key, history] of Object.entries(histories)) {
    // Each "v" writes a version and each "d" adds a delete marker, seven entries per key.
    // Neighbours of the same and of different kinds both occur.
    for (const kind of 'vvddvdv') {
      const address = { ...scope, Key };
      const { VersionId } =
        kind === 'v'
          ? await client.send(new PutObjectCommand(address))
          : await client.send(new DeleteObjectCommand(address));
      // Added at the front, because S3 lists the newest entry of a key first.
      history.unshift(`${kind === 'v' ? 'Version' : 'DeleteMarker'} ${VersionId}`);
    }
  }
  // The SDK sorts versions and delete markers into two lists and loses their common order, so the
  // raw XML is read through a presigned URL.
  const read = async (page: Partial<ListObjectVersionsCommandInput>) => {
    const url = await getSignedUrl(client, new ListObjectVersionsCommand({ ...scope, ...page }));
    const text = await (await fetch(url)).text();
    const row = text.matchAll(/<(Version|DeleteMarker)>.*?<VersionId>(.*?)</gs);
    return Array.from(row, ([, kind, id]) => `${kind} ${id}`);
  };
  const row = Object.values(histories).flat();
  expect(await read({})).toEqual(row);
  // Starts a page after each of the 14 entries; the first seven belong to "a". After index 5, for
  // example, the page holds the last entry of "a" and the first two of "b", and after the last one
  // it is empty.
  for (const [index, entry] of row.entries()) {
    const marker = { KeyMarker: index < 7 ? 'a' : 'b', VersionIdMarker: entry.split(' ')[1] };
    expect(await read({ ...marker, MaxKeys: 3 })).toEqual(row.slice(index + 1, index + 4));
  }
  // A key marker without a version marker skips all the versions of that key.
  expect(await read({ KeyMarker: 'a' })).toEqual(histories.b);
});

test('names the version that a lock keeps from being deleted', async () => {
  const locked = { Bucket: 'locked', Key: 'ledger' };
  // Object Lock brings versioning with it, so the two writes below make two versions of one key.
  await client.send(new CreateBucketCommand({ ...locked, ObjectLockEnabledForBucket: true }));
  const put = () => client.send(new PutObjectCommand({ ...locked, Body: 'text' }));
  // The writes run one after the other, so `kept` is the newer version.
  const [free, kept] = [await put(), await put()].map(({ VersionId }) => ({ Key: locked.Key, VersionId }));
  const LegalHold = { Status: 'ON' } as const;
  await client.send(new PutObjectLegalHoldCommand({ ...locked, ...kept, LegalHold }));
  // The locked version goes first, so its refusal must not stop the deletion of the one after it.
  const Delete = { Objects: [kept!, free!] };
  expect(await client.send(new DeleteObjectsCommand({ Bucket: locked.Bucket, Delete }))).toMatchObject({
    Deleted: [free],
    Errors: [{ ...kept, Code: 'AccessDenied' }],
  });
});

test('lists no folder in which everything is deleted', async () => {
  const [Bucket, Key] = ['emptied', 'old/note'];
  await client.send(new CreateBucketCommand({ Bucket }));
  const VersioningConfiguration = { Status: 'Enabled' } as const;
  await client.send(new PutBucketVersioningCommand({ Bucket, VersioningConfiguration }));
  await client.send(new PutObjectCommand({ Bucket, Key, Body: 'text' }));
  // The same command is sent before and after the deletion, so only the bucket's state can change
  // the answer.
  const listing = new ListObjectsV2Command({ Bucket, Delimiter: '/' });
  expect(await client.send(listing)).toMatchObject({ CommonPrefixes: [{ Prefix: 'old/' }] });
  await client.send(new DeleteObjectCommand({ Bucket, Key }));
  // The old version still exists under its delete marker, yet its folder must vanish too. KeyCount
  // includes common prefixes, so 0 rules out both.
  expect(await client.send(listing)).toMatchObject({ KeyCount: 0 });
});

test('restores archived objects, and takes as long for it as a test wants', async () => {
  const film = { Bucket, Key: 'film' };
  // Answers the status code either way, because the SDK's errors carry `$metadata` just as its
  // replies do.
  const restore = async () => {
    const sent = client.send(new RestoreObjectCommand({ ...film, RestoreRequest: { Days: 1 } }));
    const { $metadata } = await sent.catch((error) => error);
    return $metadata.httpStatusCode;
  };
  const state = async () => (await client.send(new HeadObjectCommand(film))).Restore;
  // The tag is sent along with the write and must be stored together with the storage class.
  await client.send(new PutObjectCommand({ ...film, Body: '', StorageClass: 'GLACIER', Tagging: 'by=Ada' }));
  const { TagSet } = await client.send(new GetObjectTaggingCommand(film));
  expect(TagSet).toEqual([{ Key: 'by', Value: 'Ada' }]);
  // Has to come before the first restore. The function it answers lets the held restores finish.
  const end = await aws.holdRestores();
  const ongoing = 'ongoing-request="true"';
  // The array is filled in order: the first request is accepted with 202, and a second one during
  // the restore is refused with 409 and changes nothing.
  expect([await restore(), await state(), await restore(), await state()]).toEqual([
    202,
    ongoing,
    409,
    ongoing,
  ]);
  await end();
  // Once the restore is done, the state names an expiry date, and asking again gives 200 instead
  // of 202.
  expect([await state(), await restore()]).toEqual([
    expect.stringMatching(/="false", expiry-date="\w+, /),
    200,
  ]);
  // Writing without a storage class replaces the archived object by an ordinary one, for which a
  // restore is refused.
  await client.send(new PutObjectCommand({ ...film, Body: '' }));
  expect(await restore()).toBe(403);
});

test('forgets everything when asked', async () => {
  // The two buckets were created just before this test, so there is something to forget.
  await aws.erase();
  expect(await client.send(new ListBucketsCommand())).toMatchObject({ Buckets: [] });
  expect(await failureOf(client.send(new HeadBucketCommand({ Bucket: 'ireland' })))).toMatchObject({
    status: 404,
  });
});

test('a queue hears of a deletion in a bucket with versions, and who waits for that holds up nobody', async () => {
  // `aws` itself serves as the configuration, with its endpoint, region and credentials.
  const queue = new SQSClient(aws);
  const { QueueUrl } = await queue.send(new CreateQueueCommand({ QueueName: 'events' }));
  const receive = async () => {
    // Waits up to 20 seconds on the server, but returns as soon as there is a message.
    const waiting = new ReceiveMessageCommand({ QueueUrl, WaitTimeSeconds: 20, MaxNumberOfMessages: 10 });
    const { Messages = [] } = await queue.send(waiting);
    return Messages.map(({ Body }) => JSON.parse(Body!));
  };
  const Events = ['s3:ObjectRemoved:*' as const];
  const QueueConfigurations = [{ QueueArn: 'arn:aws:sqs:us-east-1:123456789012:events', Events }];
  const NotificationConfiguration = { QueueConfigurations };
  await client.send(new PutBucketNotificationConfigurationCommand({ Bucket, NotificationConfiguration }));
  // S3 sends a test event when notifications are set up. Receiving it here hides it from the next
  // call, which should get the deletion alone.
  expect(await receive()).toMatchObject([{ Event: 's3:TestEvent' }]);

  const VersioningConfiguration = { Status: 'Enabled' as const };
  // With versioning on, a deletion adds a marker, and the event is named DeleteMarkerCreated
  // accordingly.
  await client.send(new PutBucketVersioningCommand({ Bucket, VersioningConfiguration }));
  await client.send(new PutObjectCommand({ Bucket, Key: 'film' }));
  const began = performance.now();
  const received = receive();
  // The first of the two requests fetched the test event. Once the second has arrived, the queue
  // is being waited on, and only then may the deletion be sent.
  await expect.poll(() => aws.requests('ReceiveMessage')).toHaveLength(2);
  await client.send(new DeleteObjectCommand({ Bucket, Key: 'film' }));
  // Writing the film causes no message, since only removals are subscribed to.
  expect(await received).toMatchObject([
    { Records: [{ eventName: 'ObjectRemoved:DeleteMarkerCreated', s3: { object: { key: 'film' } } }] },
  ]);
  // If the waiting call held up others, the deletion would get through only after the full 20
  // seconds.
  expect(performance.now() - began).toBeLessThan(20_000);
});
