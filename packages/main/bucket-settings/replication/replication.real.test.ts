/*
 * Runs the replication handlers through the window's API against a test server, and compares the
 * replies with what the bucket then holds. `session` acts as the user, while setRules, removeRules
 * and found go to the server through a client of their own and so can play the part of somebody
 * else. Faults cut off answers or change the bucket between two requests. One server serves the
 * whole file, but each test gets a new session and a bucket with versioning on.
 */
import {
  CreateBucketCommand,
  DeleteBucketReplicationCommand,
  GetBucketReplicationCommand,
  PutBucketReplicationCommand,
  PutBucketVersioningCommand,
  type ReplicationRule,
} from '@aws-sdk/client-s3';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { TestBucketSettings } from '../testBucketSettings.ts';

const films = { bucketName: 'films' };
const role = 'arn:aws:iam::123456789012:role/copies';
/**
 * Much of this has no place in the window's own fields, such as ReplicationTime or
 * ReplicaModifications. It can survive a save only by way of `raw`.
 */
const archive: ReplicationRule = {
  ID: 'archive',
  Status: 'Enabled',
  Priority: 1,
  Filter: { And: { Prefix: 'raw/', Tags: [{ Key: 'kind', Value: 'raw' }] } },
  SourceSelectionCriteria: {
    SseKmsEncryptedObjects: { Status: 'Enabled' },
    ReplicaModifications: { Status: 'Enabled' },
  },
  ExistingObjectReplication: { Status: 'Enabled' },
  Destination: {
    Bucket: 'arn:aws:s3:::archive',
    Account: '111122223333',
    StorageClass: 'GLACIER_IR',
    AccessControlTranslation: { Owner: 'Destination' },
    EncryptionConfiguration: { ReplicaKmsKeyID: 'arn:aws:kms:us-east-1:111122223333:alias/copies' },
    ReplicationTime: { Status: 'Enabled', Time: { Minutes: 15 } },
    Metrics: { Status: 'Enabled', EventThreshold: { Minutes: 15 } },
  },
  DeleteMarkerReplication: { Status: 'Disabled' },
};
const cuts: ReplicationRule = {
  ID: 'cuts',
  Status: 'Enabled',
  Priority: 2,
  Filter: { Prefix: 'cuts/' },
  Destination: { Bucket: 'arn:aws:s3:::cuts' },
  DeleteMarkerReplication: { Status: 'Enabled' },
};
let session: TestBucketSettings;

const aws = await startAwsForTests({
  bucket: { Bucket: 'films' },
  answers: [
    {
      match: { bucket: 'on-ceph' },
      reply: () => new Response('<ReplicationConfiguration><Role></Role></ReplicationConfiguration>'),
    },
  ],
});
beforeEach(async () => {
  session = new TestBucketSettings(aws.credentials);
  // putBucketReplication refuses a bucket without versioning, and one test below suspends it.
  await setVersioning('Enabled');
});
afterEach(() => session[Symbol.dispose]());

const setVersioning = (Status: 'Enabled' | 'Suspended') =>
  aws.client().send(new PutBucketVersioningCommand({ Bucket: 'films', VersioningConfiguration: { Status } }));
const setRules = (...Rules: ReplicationRule[]) =>
  aws.client().send(
    new PutBucketReplicationCommand({
      Bucket: 'films',
      ReplicationConfiguration: { Role: role, Rules },
    }),
  );
const removeRules = () => aws.client().send(new DeleteBucketReplicationCommand({ Bucket: 'films' }));
/** What the bucket has. */
const found = async () =>
  (await aws.client().send(new GetBucketReplicationCommand({ Bucket: 'films' }))).ReplicationConfiguration;
/** What the window has read. */
async function read() {
  const reply = await session.api.getBucketReplication(films);
  // Failing here keeps a refused read from passing for a list of rules further on.
  if (!reply.success) throw new Error(reply.error);
  return reply.rules;
}
/**
 * Has no id, status or priority, and names the bucket without an ARN, so that createRule,
 * rankRules and toBucketArn have to supply what S3 needs.
 */
const newRule = { filter: { prefix: 'trailers/' }, destination: { bucket: 'trailers' } };
const writes = () => [...aws.requests('PutBucketReplication'), ...aws.requests('DeleteBucketReplication')];

test('the window reads what it shows of each rule', async () => {
  expect(await session.api.getBucketReplication(films)).toEqual({ success: true, role: null, rules: [] });
  await setRules(archive);
  expect(await session.api.getBucketReplication(films)).toEqual({
    success: true,
    role,
    rules: [
      {
        id: 'archive',
        status: 'Enabled',
        priority: 1,
        filter: { and: { prefix: 'raw/', tags: [{ key: 'kind', value: 'raw' }] } },
        destination: { bucket: 'arn:aws:s3:::archive', account: '111122223333', storageClass: 'GLACIER_IR' },
        deleteMarkerReplication: { status: 'Disabled' },
        sourceSelectionCriteria: { sseKmsEncryptedObjects: { status: 'Enabled' } },
        raw: archive,
      },
    ],
  });
});

test('rules keep all that they say when one is added, changed or removed, and so does the role', async () => {
  await setRules(archive, cuts);
  const seen = await read();
  const [first, second] = seen as [(typeof seen)[0], (typeof seen)[0]];
  // The new status stands beside an unchanged `raw`. That is why requireOnlySeen lets the rule
  // through, and keepRule then puts the status over the old one.
  const added = { ...films, seen, rules: [{ ...first, status: 'Disabled' as const }, second, newRule] };
  expect(await session.api.putBucketReplication(added)).toEqual({ success: true });
  const stopped = { ...archive, Status: 'Disabled' };
  // Priorities 1 and 2 are taken and one rule has none. The lowest, 1, leaves room for one
  // newcomer below it, so nothing is raised and the new rule gets 0. With two new rules, the
  // others would rise to 2 and 3.
  const trailers = {
    ID: expect.any(String),
    Status: 'Enabled',
    Priority: 0,
    Filter: { Prefix: 'trailers/' },
    Destination: { Bucket: 'arn:aws:s3:::trailers' },
    DeleteMarkerReplication: { Status: 'Disabled' },
  };
  expect(await found()).toEqual({ Role: role, Rules: [stopped, cuts, trailers] });

  const now = await read();
  const fewer = { ...films, seen: now, rules: now.slice(0, 1) };
  expect(await session.api.putBucketReplication(fewer)).toEqual({ success: true });
  const left = await read();
  // The rules are the same and only the role differs, which must still count as a change. The
  // saves above gave no role and so kept the bucket's own.
  const another = { ...films, role: `${role}-of-films`, seen: left, rules: left };
  expect(await session.api.putBucketReplication(another)).toEqual({ success: true });
  expect(await found()).toEqual({ Role: `${role}-of-films`, Rules: [stopped] });

  expect(await session.api.deleteBucketReplication({ ...films, seen: await read() })).toEqual({
    success: true,
  });
  expect(await read()).toEqual([]);
});

test('a rule that somebody has removed meanwhile stays removed', async () => {
  await setRules(archive, cuts);
  const seen = await read();
  await setRules(cuts);
  // `seen` still lists both rules while the bucket has only `cuts`, so neither the save nor the
  // removal may go ahead.
  const changed = {
    success: false,
    code: 'SettingsChanged',
    error: expect.stringContaining('so nothing was saved'),
  };
  expect(await session.api.putBucketReplication({ ...films, seen, rules: [...seen, newRule] })).toEqual(
    changed,
  );
  expect(await session.api.deleteBucketReplication({ ...films, seen })).toEqual(changed);
  // The list that is saved is older than the one that it was compared with.
  const late = { ...films, seen: await read(), rules: [...seen, newRule] };
  // Now `seen` matches the bucket, so it is left to requireOnlySeen to notice that `archive` comes
  // back from the older list.
  expect(await session.api.putBucketReplication(late)).toMatchObject({ code: 'InvalidParameter' });
  // Only the window's writes are meant here: setRules has sent two of its own by now.
  expect(writes()).toEqual([]);
});

test('what is saved already counts as saved, whatever order the server keeps', async () => {
  await setRules(archive);
  const seen = await read();
  const change = { ...films, seen, rules: [...seen, newRule] };
  await session.api.putBucketReplication(change);
  // The stored copy of the new rule has an ID from the server, and the list is now reversed. The
  // repeated change has no such ID and the old order, so it is recognised only because isSame
  // leaves the ID out and order does not count.
  await setRules(...((await found())?.Rules ?? []).reverse());
  expect(await session.api.putBucketReplication(change)).toEqual({ success: true });
  expect(aws.requests('PutBucketReplication')).toHaveLength(1);
  // With the rules gone, the bucket is already as the removal would leave it, so no request to
  // delete is sent.
  await removeRules();
  expect(await session.api.deleteBucketReplication({ ...films, seen })).toEqual({ success: true });
  expect(aws.requests('DeleteBucketReplication')).toEqual([]);
});

test.each(['putBucketReplication', 'deleteBucketReplication'] as const)(
  'what others have written since the lost answer to %s stays',
  async (name) => {
    await setRules(archive);
    const seen = await read();
    // The write reaches the server but its answer is lost once, so the client cannot tell whether
    // it was made. The first read of the rules passes, and somebody else's rules arrive along with
    // the second.
    aws.fault({ method: /PUT|DELETE/ }, { cutReplyAfter: 0, times: 1 });
    // The client looks before it repeats the write.
    aws.fault('GetBucketReplication', { after: 1, times: 1, meanwhile: () => setRules(cuts) });
    // The removal takes only `bucketName` and `seen` from this, so one object serves both calls.
    const change = { ...films, seen, rules: [...seen, newRule] };
    expect(await session.api[name](change)).toMatchObject({ code: 'SettingsChanged' });
    expect(await found()).toEqual({ Role: role, Rules: [cuts] });
  },
);

test('a change counts whose answers are all lost', async () => {
  await setRules(archive);
  // Without `times`, no attempt gets an answer, so success can come only from reading the bucket
  // again.
  aws.fault('DeleteBucketReplication', { cutReplyAfter: 0 });
  expect(await session.api.deleteBucketReplication({ ...films, seen: await read() })).toEqual({
    success: true,
  });
  expect(await read()).toEqual([]);
});

test('nothing is written without versions, after a failed read, or without the rules that were seen', async () => {
  const change = { ...films, role, seen: [], rules: [newRule] };
  // Each of the three calls below uses up one refusal, so none may repeat a read that was denied.
  // With `seen` empty, a failed read taken for no rules would let the change through.
  aws.fault('GetBucketReplication', {
    status: 403,
    code: 'AccessDenied',
    message: 'Access Denied',
    times: 3,
  });
  const denied = { success: false, code: 'AccessDenied', error: 'Access Denied' };
  expect(await session.api.getBucketReplication(films)).toEqual(denied);
  expect(await session.api.putBucketReplication(change)).toEqual(denied);
  expect(await session.api.deleteBucketReplication({ ...films, seen: [] })).toEqual(denied);

  // rawRulesOf refuses an absent `seen` instead of reading it as no rules.
  const unseen = { ...change, seen: undefined as never };
  expect(await session.api.putBucketReplication(unseen)).toMatchObject({ code: 'InvalidParameter' });
  expect(await session.api.deleteBucketReplication(unseen)).toMatchObject({ code: 'InvalidParameter' });

  await setVersioning('Suspended');
  // buildReplicationRules would refuse the empty list too, with another code. The answer shows
  // that versioning is looked at first.
  expect(await session.api.putBucketReplication({ ...change, rules: [] })).toEqual({
    success: false,
    code: 'VersioningNotEnabled',
    error: 'Bucket versioning must be enabled before configuring replication.',
  });
  expect(writes()).toEqual([]);
});

test('a server that answers with its objects is not taken for one without rules', async () => {
  session.signIn(aws.credentials, aws.endpoint);
  // The server disregards the query and lists the bucket's objects. Such a reply holds no
  // ReplicationConfiguration and could pass for a bucket without rules, and a save with an empty
  // `seen` would then overwrite whatever is there.
  aws.fault('GetBucketReplication', { ignoreQuery: true });
  expect(await session.api.getBucketReplication(films)).toMatchObject({ code: 'InvalidResponse' });
  const change = { ...films, role, seen: [], rules: [newRule] };
  expect(await session.api.putBucketReplication(change)).toMatchObject({ code: 'InvalidResponse' });
  expect(await session.api.deleteBucketReplication(change)).toMatchObject({ code: 'InvalidResponse' });
  expect(writes()).toEqual([]);
});

test('an empty role alone stands for no rules', async () => {
  session.signIn(aws.credentials, aws.endpoint);
  const none = { success: true, role: null, rules: [] };
  // This bucket gets the canned reply from the top, where an empty Role and no rules make
  // readReplication settle on `none`. The handler then turns the undefined role into null.
  expect(await session.api.getBucketReplication({ bucketName: 'on-ceph' })).toEqual(none);
});

test('the name of a destination is taken for a bucket in the same part of AWS', async () => {
  const china = aws.client({ region: 'cn-north-1' });
  const bucket = { Bucket: 'pandas' };
  const CreateBucketConfiguration = { LocationConstraint: 'cn-north-1' as const };
  await china.send(new CreateBucketCommand({ ...bucket, CreateBucketConfiguration }));
  const VersioningConfiguration = { Status: 'Enabled' as const };
  await china.send(new PutBucketVersioningCommand({ ...bucket, VersioningConfiguration }));
  const change = { bucketName: 'pandas', role, seen: [], rules: [newRule] };
  expect(await session.api.putBucketReplication(change)).toEqual({ success: true });
  const { ReplicationConfiguration } = await china.send(new GetBucketReplicationCommand(bucket));
  // `newRule` says only 'trailers'. The partition is that of the bucket whose rules are saved, and
  // 'arn:aws:s3:::trailers' would point outside it.
  expect(ReplicationConfiguration?.Rules?.[0]?.Destination?.Bucket).toBe('arn:aws-cn:s3:::trailers');
});
