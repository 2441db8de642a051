/*
 * Drives the logging settings through `session.api`, as the window would, against a simulated AWS,
 * and then looks with a client of its own at what the buckets hold. A grant goes through several
 * steps: it finds the account, plans, writes the target's policy and then the logging, and takes
 * the policy statement back if the logging is refused. Faults set in the tests refuse a step, lose
 * its answer or let somebody else act in the middle of it. `account` and `session` are shared by
 * the tests and set anew before each.
 */
import { setTimeout } from 'node:timers/promises';
import {
  CreateBucketCommand,
  GetBucketLoggingCommand,
  GetBucketPolicyCommand,
  type LoggingEnabled,
  PutBucketAclCommand,
  PutBucketLoggingCommand,
  PutBucketPolicyCommand,
} from '@aws-sdk/client-s3';
import type { LogTarget } from '@corvane/bridge/bucket-settings/logging.ts';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { TestBucketSettings } from '../testBucketSettings.ts';

const photos = { bucketName: 'photos' };
const logging = { targetBucket: 'logs', targetPrefix: 'photos/' };
const denied = { status: 403, code: 'AccessDenied', message: 'Access Denied' };
/**
 * Stands for what others have put into the policy. As a denial it does not count as permission for
 * the logs, so a grant still has to add its own statement.
 */
const others = {
  Sid: 'OnlyOverTls',
  Effect: 'Deny',
  Principal: { AWS: '*' },
  Action: 's3:*',
  Resource: 'arn:aws:s3:::logs/*',
  Condition: { Bool: { 'aws:SecureTransport': 'false' } },
};
/**
 * What a grant for `logging` has to write: the Sid ends in the source bucket's name, and the
 * resource is the target `logs`, the prefix `photos/` and a star.
 */
const permission = {
  Sid: 'S3ServerAccessLogsphotos',
  Effect: 'Allow',
  Principal: { Service: 'logging.s3.amazonaws.com' },
  Action: 's3:PutObject',
  Resource: 'arn:aws:s3:::logs/photos/*',
  Condition: {
    ArnLike: { 'aws:SourceArn': 'arn:aws:s3:::photos' },
    StringEquals: { 'aws:SourceAccount': '123456789012' },
  },
};
let session: TestBucketSettings;

/** What STS says of the account. */
let account: string;
/**
 * A function, so that each question is answered with what `account` holds at that moment.
 */
const identity = () =>
  new Response(
    `<GetCallerIdentityResponse><GetCallerIdentityResult>${account}</GetCallerIdentityResult></GetCallerIdentityResponse>`,
  );

const aws = await startAwsForTests({
  bucket: { Bucket: 'photos' },
  answers: [{ match: 'GetCallerIdentity', reply: identity }],
});
beforeEach(async () => {
  // One test empties it, and the next must not inherit that.
  account = '<Account>123456789012</Account>';
  await aws.client().send(new CreateBucketCommand({ Bucket: 'logs' }));
  session = new TestBucketSettings(aws.credentials);
});
afterEach(() => session[Symbol.dispose]());

/**
 * Replaces the whole policy, as S3 does: what is to stay has to be passed again.
 */
const setPolicy = (...Statement: object[]) =>
  aws.client().send(
    new PutBucketPolicyCommand({
      Bucket: 'logs',
      Policy: JSON.stringify({ Version: '2012-10-17', Id: 'logs', Statement }),
    }),
  );
const statements = async () => {
  const reply = aws.client().send(new GetBucketPolicyCommand({ Bucket: 'logs' }));
  // Without a policy S3 answers with an error, which becomes `undefined` here. Any other failure
  // looks the same, so a fault that refuses `GetBucketPolicy` has to be over before this is
  // called.
  const { Policy = '' } = await reply.catch(() => ({ Policy: '{}' }));
  return JSON.parse(Policy).Statement;
};
/**
 * Goes past the app, so it can play somebody else who changes the setting.
 */
const setLogging = (LoggingEnabled: LoggingEnabled) =>
  aws
    .client()
    .send(new PutBucketLoggingCommand({ Bucket: 'photos', BucketLoggingStatus: { LoggingEnabled } }));
const isOn = async () => {
  const { LoggingEnabled } = await aws.client().send(new GetBucketLoggingCommand({ Bucket: 'photos' }));
  return LoggingEnabled !== undefined;
};
/**
 * Without a target this switches logging off.
 */
const save = (target?: LogTarget) => session.api.putBucketLogging({ ...photos, logging: target });
/**
 * Both flags are needed: without the confirmation the grant is refused before any request.
 */
const grant = (target: LogTarget = logging) =>
  session.api.putBucketLogging({
    ...photos,
    logging: target,
    grantDeliveryPermission: true,
    confirmDeliveryPermission: true,
  });

test('lets S3 write the logs once, beside what the policy says already', async () => {
  await setPolicy(others);
  const plan = await session.api.getLoggingDeliveryPermissionPlan({ ...photos, ...logging });
  expect(plan).toEqual({
    success: true,
    plan: {
      ...logging,
      accountId: '123456789012',
      statement: permission,
      status: 'needs-grant',
      explanation:
        'Corvane will add one statement to the bucket policy of logs; its existing statements stay unchanged.',
    },
  });
  // Planning has only read; the policy is still what it was.
  expect(await statements()).toEqual([others]);

  expect(await grant()).toEqual({ success: true, deliveryPermission: 'granted' });
  // The statement written a moment ago now fulfils what is wanted, so the second grant adds no
  // copy.
  expect(await grant()).toEqual({ success: true, deliveryPermission: 'already-granted' });
  expect(await statements()).toEqual([others, permission]);
  // S3 then refuses to tell or change anything of a target that belongs to somebody else.
  const owners = aws
    .requests({ bucket: 'logs' })
    .map(({ headers }) => headers['x-amz-expected-bucket-owner']);
  // One request without the header would put `undefined` into the set and fail the test.
  expect(new Set(owners)).toEqual(new Set(['123456789012']));
  expect(await session.api.getBucketLogging(photos)).toEqual({
    success: true,
    logging: { ...logging, targetGrants: [] },
  });
  expect(await save()).toEqual({ success: true });
  expect(await session.api.getBucketLogging(photos)).toEqual({ success: true, logging: null });
});

// Each grant reads the policy and writes it back whole. If two did so at once, both would start
// from the same text and the later write would drop the statement of the earlier. Neither prefix
// covers the other, so both statements are needed.
test('permissions for two logs that are given at once are both kept', async () => {
  let second: ReturnType<typeof grant> | undefined;
  aws.fault('PutBucketPolicy', {
    times: 1,
    // The second grant is started but not returned from here. The first one is held until this is
    // done, so waiting for the second, which itself waits for the first, would never end.
    meanwhile() {
      second = grant({ ...logging, targetPrefix: 'second/' });
      // If it did not wait, it would be done by then.
      return setTimeout(200);
    },
  });
  const granted = { success: true, deliveryPermission: 'granted' };
  expect(await grant({ ...logging, targetPrefix: 'first/' })).toEqual(granted);
  expect(await second).toEqual(granted);
  expect(await statements()).toHaveLength(2);
});

test('names buckets as their own part of AWS does', async () => {
  // A Region in China, whose ARNs begin with `arn:aws-cn`. S3 would not take a statement for
  // `arn:aws` there.
  const place = { CreateBucketConfiguration: { LocationConstraint: 'cn-north-1' as const } };
  const china = aws.client({ region: 'cn-north-1' });
  for (const Bucket of ['maps', 'map-logs']) await china.send(new CreateBucketCommand({ Bucket, ...place }));
  const reply = await session.api.putBucketLogging({
    bucketName: 'maps',
    logging: { targetBucket: 'map-logs' },
    grantDeliveryPermission: true,
    confirmDeliveryPermission: true,
  });
  expect(reply).toEqual({ success: true, deliveryPermission: 'granted' });
  const { Policy = '' } = await china.send(new GetBucketPolicyCommand({ Bucket: 'map-logs' }));
  expect(JSON.parse(Policy).Statement).toMatchObject([
    {
      Resource: 'arn:aws-cn:s3:::map-logs/*',
      Condition: { ArnLike: { 'aws:SourceArn': 'arn:aws-cn:s3:::maps' } },
    },
  ]);
});

test('as long as the target stays, so do the rights to the logs and their names', async () => {
  // Wide enough for `old/` as well as for `photos/`.
  await setPolicy({ ...permission, Resource: 'arn:aws:s3:::logs/*' });
  const kept = {
    TargetGrants: [
      {
        Grantee: { Type: 'Group' as const, URI: 'http://acs.amazonaws.com/groups/global/AuthenticatedUsers' },
        Permission: 'READ' as const,
      },
    ],
    TargetObjectKeyFormat: { PartitionedPrefix: { PartitionDateSource: 'EventTime' as const } },
  };
  // Reads the raw setting, because the API's answer leaves out `TargetObjectKeyFormat` and could
  // not show its loss.
  const read = async () =>
    (await aws.client().send(new GetBucketLoggingCommand({ Bucket: 'photos' }))).LoggingEnabled;
  await setLogging({ TargetBucket: 'logs', TargetPrefix: 'old/', ...kept });

  expect(await save(logging)).toEqual({ success: true });
  // The target bucket is the same, so the old setting is the base and just the prefix changes.
  expect(await read()).toEqual({ TargetBucket: 'logs', TargetPrefix: 'photos/', ...kept });
  expect(await session.api.getBucketLogging(photos)).toMatchObject({
    logging: { targetGrants: [{ grantee: { uri: kept.TargetGrants[0]?.Grantee.URI }, permission: 'READ' }] },
  });

  await aws.client().send(new CreateBucketCommand({ Bucket: 'other-logs' }));
  expect(await grant({ targetBucket: 'other-logs' })).toMatchObject({ success: true });
  // With another bucket nothing is carried over: the grants and the key format belonged to the
  // logs in the old one.
  expect(await read()).toEqual({ TargetBucket: 'other-logs', TargetPrefix: '' });
});

// In the second case the granted statement is the sole one. A policy without statements is not
// possible, so taking it back has to remove the policy itself, and `statements` then gives
// `undefined`.
test.each([
  ['and others have changed the policy', [others], [{ ...others, Sid: 'New' }]],
  ['where there was no policy', undefined, undefined],
])('takes the permission back when S3 refuses to write logs, %s', async (_, before, added = []) => {
  if (before) await setPolicy(...before);
  aws.fault('PutBucketLogging', {
    ...denied,
    // S3 may store the same in other words.
    meanwhile: async () => {
      // A new statement is added behind the others, so it comes first in the reversed list.
      const [first, ...rest] = (await statements()).toReversed();
      expect(first).toEqual(permission);
      const { Sid, ...members } = first;
      // The action becomes a list and the Sid moves to the end. The statement must still be
      // recognised, or it would be left behind; the one called "New" must survive, so the policy
      // has to be read again and not put back from an old copy.
      await setPolicy({ ...members, Action: [first.Action], Sid }, ...rest, ...added);
    },
  });
  expect(await grant()).toEqual({ success: false, code: 'AccessDenied', error: 'Access Denied' });
  expect(await statements()).toEqual(before && [...before, ...added]);
});

test('leaves a permission that somebody has changed, and says so', async () => {
  // One more action makes this a different statement with the same Sid. It may now serve somebody
  // else's purpose, so it is not removed, and the error has to tell the user in addition to the
  // refusal itself.
  const changed = { ...permission, Action: ['s3:PutObject', 's3:GetObject'] };
  aws.fault('PutBucketLogging', { ...denied, meanwhile: () => setPolicy(changed) });
  expect(await grant()).toEqual({
    success: false,
    code: 'AccessDenied',
    error:
      'Access Denied. The log delivery statement "S3ServerAccessLogsphotos" added to logs could not be removed (the statement in the policy no longer matches the one Corvane added, so it was left in place); remove it from that bucket policy if you no longer need it.',
  });
  expect(await statements()).toEqual([changed]);
});

test('a permission that was left behind is found by the next try', async () => {
  aws.fault('PutBucketLogging', { ...denied, times: 1 });
  // The plan's read passes; the second one, which should prepare taking the statement back, is
  // refused.
  aws.fault('GetBucketPolicy', { ...denied, after: 1, times: 1 });
  expect(await grant()).toMatchObject({
    success: false,
    error: expect.stringContaining('could not be removed'),
  });
  // The leftover statement is the wanted one, so the retry goes straight on to the logging.
  expect(await grant()).toEqual({ success: true, deliveryPermission: 'already-granted' });
  expect(await statements()).toEqual([permission]);
});

test('who signs out in between gets both, the permission and the logs', async () => {
  const ends: unknown[] = [];
  // The promise is kept and not returned, so the answer to the policy request does not wait for
  // the sign-out.
  aws.fault('PutBucketPolicy', { meanwhile: () => void ends.push(session.logOut()) });
  expect(await grant()).toEqual({ success: true, deliveryPermission: 'granted' });
  await ends[0];
  expect(await isOn()).toBe(true);
});

test('where the ACL of the target may not be read, its policy decides', async () => {
  // An ACL that cannot be read neither stops the grant nor counts as delivery by ACL.
  aws.fault('GetBucketAcl', denied);
  expect(await grant()).toEqual({ success: true, deliveryPermission: 'granted' });
});

test('what has begun ends with the same keys when somebody else signs in, both or none', async () => {
  const other = { ...aws.credentials, accessKeyId: 'AKIASOMEBODYELSE' };
  // Signs in somebody else between the two writes. This fault is not lifted, so it strikes the
  // second grant below as well.
  aws.fault('PutBucketPolicy', { meanwhile: () => session.signIn(other, aws.endpoint) });
  const restore = aws.fault('PutBucketLogging', denied);
  expect(await grant()).toEqual({ success: false, code: 'AccessDenied', error: 'Access Denied' });
  // None of the two is left: the statement was taken back with the keys that had written it,
  // although others were signed in by then.
  expect(await statements()).toBeUndefined();

  restore();
  session.signIn(aws.credentials);
  expect(await grant()).toEqual({ success: true, deliveryPermission: 'granted' });
  // This time both are there, again in spite of the change of user.
  expect(await isOn()).toBe(true);
  expect(aws.requests().filter(({ accessKeyId }) => accessKeyId === other.accessKeyId)).toEqual([]);
});

test('a lost answer is settled by looking', async () => {
  for (const operation of ['PutBucketPolicy', 'PutBucketLogging']) {
    // The request is carried out and just its answer is lost. Reporting a failure would be wrong,
    // so the setting is read back to see whether it was made.
    aws.fault(operation, { cutReplyAfter: 0, times: 1 });
  }
  expect(await grant()).toEqual({ success: true, deliveryPermission: 'granted' });
  expect(await statements()).toEqual([permission]);
});

test('what others write after the lost answer to the permission stays', async () => {
  aws.fault('PutBucketPolicy', { cutReplyAfter: 0, times: 1 });
  // The first read is the plan's. Before the second, which looks whether the lost write was made,
  // others replace the policy, so the granted statement is gone. Writing it again could overwrite
  // theirs; the grant ends there and logging is not touched.
  aws.fault('GetBucketPolicy', { after: 1, times: 1, meanwhile: () => setPolicy(others) });
  expect(await grant()).toMatchObject({ success: false, code: 'PolicyChanged' });
  expect(await statements()).toEqual([others]);
  expect(await isOn()).toBe(false);
});

test('the permission stays where nobody can tell whether S3 writes logs', async () => {
  aws.fault('PutBucketLogging', { cutReplyAfter: 0 });
  // The read before the change passes, but none after it, so nobody can tell whether the lost
  // write was made.
  aws.fault('GetBucketLogging', { ...denied, after: 1 });
  expect(await grant()).toMatchObject({
    success: false,
    error: expect.stringContaining('could not be removed (Access Denied)'),
  });
  // Logging is in fact on. Had the statement been taken back on suspicion, S3 could no longer
  // deliver these logs.
  expect(await isOn()).toBe(true);
  expect(await statements()).toEqual([permission]);
});

// These three are read before the first write: the account, the present logging and the target's
// policy.
test.each(['GetCallerIdentity', 'GetBucketLogging', 'GetBucketPolicy'])(
  'writes nothing when %s fails',
  async (operation) => {
    aws.fault(operation, denied);
    expect(await grant()).toMatchObject({ success: false });
    // A plain save needs the present logging too, since it carries grants and key format over from
    // it.
    if (operation === 'GetBucketLogging') expect(await save()).toMatchObject({ success: false });
    // Limited to S3 because the question for the account goes to STS and is not a GET.
    expect(aws.requests().filter(({ method, service }) => service === 's3' && method !== 'GET')).toEqual([]);
  },
);

test('asks nothing of the target while the account is unknown', async () => {
  // The account is part of the statement's condition and of the owner expected for the target, so
  // nothing can be asked without it.
  account = '';
  expect(await grant()).toMatchObject({ error: 'Could not determine the AWS account ID' });
  expect(aws.requests({ service: 's3' })).toEqual([]);
});

test('leaves a policy alone that it cannot read, or does not need', async () => {
  const refusal = { success: false, code: 'LOG_DELIVERY_PERMISSION_NOT_APPLIED' };
  const restore = aws.fault('GetBucketPolicy', denied);
  expect(await grant()).toMatchObject({
    ...refusal,
    error:
      'Corvane could not read the bucket policy of logs (AccessDenied: Access Denied), so it will not write one that might replace existing statements. Add the statement below to the target bucket policy yourself.',
    plan: { status: 'policy-unreadable', statement: permission },
  });
  // Has to come before the look at the statements below, which would take a refused read for a
  // missing policy.
  restore();
  // With this the log delivery group may write by ACL, and the policy is left alone. A grant is
  // refused as there is nothing for it to add, while a plain save still goes through.
  const group = 'uri="http://acs.amazonaws.com/groups/s3/LogDelivery"';
  await aws
    .client()
    .send(new PutBucketAclCommand({ Bucket: 'logs', GrantWrite: group, GrantReadACP: group }));
  expect(await grant()).toMatchObject({ ...refusal, plan: { status: 'acl-delivery' } });
  expect(await isOn()).toBe(false);
  expect(await save(logging)).toEqual({ success: true });
  expect(await statements()).toBeUndefined();
});

test('refuses before any request what cannot be meant', async () => {
  const { api } = session;
  const plan = (target: object) =>
    api.getLoggingDeliveryPermissionPlan({ ...photos, ...target } as Parameters<
      typeof api.getLoggingDeliveryPermissionPlan
    >[0]);
  // The order is that of the expected answers below. `*` and `?` are wildcards in a policy's
  // resource and `$` begins a variable, so such a prefix would let in other objects than it says.
  const replies = [
    plan({ targetBucket: 'Logs' }),
    plan({ ...logging, bucketName: '' }),
    plan({ ...logging, targetPrefix: null }),
    plan({ targetBucket: 'photos' }),
    plan({ ...logging, targetPrefix: 'logs/$' }),
    grant({ targetBucket: 'logs', targetPrefix: 'a?b' }),
    save({ targetBucket: 'photos' }),
    save({} as never),
    save('' as never),
    api.putBucketLogging({ ...photos, logging, grantDeliveryPermission: true }),
    api.putBucketLogging({ bucketName: 'photos?acl' }),
  ];
  // A reply that succeeds becomes `false` and fails the comparison.
  const answers = (await Promise.all(replies)).map((reply) => !reply.success && [reply.code, reply.error]);
  const invalid = (text: string) => ['ValidationError', expect.stringContaining(text)];
  expect(answers).toEqual([
    invalid('A valid target bucket is required'),
    invalid('A valid target bucket is required'),
    invalid('Target prefix must be text'),
    invalid('The logging target must be a different bucket'),
    invalid('The target prefix contains *, ? or $'),
    invalid('The target prefix contains *, ? or $'),
    ['SameBucketLogging', expect.stringContaining('infinite logging loop')],
    invalid('A valid target bucket is required'),
    invalid('A valid target bucket is required'),
    ['CONFIRMATION_REQUIRED', 'Review and confirm the target bucket policy change first'],
    ['InvalidParameter', 'bucketName contains invalid characters'],
  ]);
  expect(aws.requests()).toEqual([]);
});

test('a compatible server keeps its keys, and only says what it has done', async () => {
  // Signing in with an endpoint makes it a compatible server, for which permissions are not
  // offered at all.
  session.signIn(aws.credentials, aws.endpoint);
  const unsupported = { success: false, code: 'UNSUPPORTED_ENDPOINT' };
  expect(await grant()).toMatchObject(unsupported);
  const plan = session.api.getLoggingDeliveryPermissionPlan({ ...photos, ...logging });
  expect(await plan).toMatchObject(unsupported);
  expect(aws.requests()).toEqual([]);

  // A compatible server may take the question for one for the bucket's objects.
  aws.fault('GetBucketLogging', { ignoreQuery: true, times: 1 });
  expect(await save(logging)).toMatchObject({ success: false, code: 'InvalidResponse' });
  // Had the listing passed for "no logging", the save would have overwritten a setting it had not
  // seen.
  expect(aws.requests('PutBucketLogging')).toEqual([]);

  await setPolicy(permission);
  expect(await save(logging)).toEqual({ success: true });
  // As if it had never been off.
  const meanwhile = () => setLogging({ TargetBucket: 'logs', TargetPrefix: 'photos/' });
  // The read before the change passes. The next one looks whether logging is off and finds the old
  // target again, so the save must not report success, although the server had accepted the write.
  aws.fault('GetBucketLogging', { after: 1, times: 1, meanwhile });
  expect(await save()).toMatchObject({ success: false, code: 'VerificationFailed' });
});
