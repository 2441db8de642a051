/*
 * Checks against an AWS for tests that a change of bucket settings does not undo another one that
 * is still being written. Each row slows down the write of a first change and begins a second one
 * meanwhile, which has to wait. After that the second is either refused, because the state it
 * names in `seen` no longer holds, or applied to what the first has left. Each test has a session
 * of its own, while the AWS is shared by them all.
 */
import { setTimeout } from 'node:timers/promises';
import { CreateBucketCommand } from '@aws-sdk/client-s3';
import { publicGroups } from '@corvane/bridge/permissions/acl.ts';
import { permissionRequests } from '@corvane/bridge/permissions/requests.ts';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { startAwsForTests } from '../../../test/support/awsForTests.ts';
import { registerPermissions } from '../permissions/index.ts';
import { clientOf } from '../testing/testClient.ts';
import { TestBucketSettings } from './testBucketSettings.ts';

/** All that changes buckets, over one session. */
class TestSettings extends TestBucketSettings {
  /**
   * Set as soon as `super` returns and before `registerPermissions` runs, so this client is built
   * ahead of the handlers that it will call.
   */
  readonly all = { ...this.api, ...clientOf(this.registry, permissionRequests) };

  constructor(...signIn: ConstructorParameters<typeof TestBucketSettings>) {
    super(...signIn);
    registerPermissions(this.registry, this);
  }
}

type Api = TestSettings['all'];
const films = { bucketName: 'films' };
const expiration = { days: 30 };
const events = ['s3:ObjectCreated:*'];
const role = 'arn:aws:iam::123456789012:role/copies';

const motosOwner = '75aa57f09aa0c8caeab4f8c24e99d10f8e7faeebf76c078efc7c6caea54ba06a';
/**
 * The `Sid` shows in the stored policy which of the two changes a statement came from.
 */
const policyOf = (Sid: string) => {
  const statement = {
    Sid,
    Effect: 'Deny',
    Principal: { AWS: '*' },
    Action: 's3:*',
    Resource: 'arn:aws:s3:::films/*',
  };
  return JSON.stringify({ Version: '2012-10-17', Statement: [statement] });
};

let session: TestSettings;
const aws = await startAwsForTests({ bucket: { Bucket: 'films' } });
beforeEach(async () => {
  session = new TestSettings(aws.credentials);
  // Replication needs a bucket with versioning, and the row that suspends versioning needs it
  // enabled to begin with.
  await session.all.putBucketVersioning({ ...films, status: 'Enabled' });
});
afterEach(() => session[Symbol.dispose]());

/**
 * The reply to a second change that states what it was based on: its `seen` was true when it
 * began, but not once the first change is written.
 */
const isRefused = { success: false, code: 'SettingsChanged' };
/**
 * Also the reply to a second change that is merged or simply comes last. Tags end up with both
 * `second` and `first`, although both calls give an empty `seen`.
 */
const isDone = { success: true };

// Each row holds the operation to slow down, a change that is made once as `first` and once as
// `second`, the way to read the outcome, the reply expected for the second change, and the
// settings expected at the end.
test.each<[string, (api: Api, id: string) => Promise<object>, (api: Api) => Promise<object>, object, object]>(
  [
    [
      'PutBucketLifecycleConfiguration',
      (api, id) => api.putBucketLifecycleConfiguration({ ...films, seen: [], rules: [{ id, expiration }] }),
      (api) => api.getBucketLifecycleConfiguration(films),
      isRefused,
      { rules: [{ id: 'first' }] },
    ],
    [
      'PutBucketNotificationConfiguration',
      (api, id) => {
        const topicConfigurations = [{ id, topicArn: `arn:aws:sns:us-east-1:123456789012:${id}`, events }];
        const change = { seen: { topicConfigurations: [] }, configuration: { topicConfigurations } };
        return api.putBucketNotificationConfiguration({ ...films, ...change });
      },
      (api) => api.getBucketNotificationConfiguration(films),
      isRefused,
      { topicConfigurations: [{ id: 'first' }] },
    ],
    [
      'PutBucketReplication',
      (api, id) => {
        const rules = [{ id, destination: { bucket: 'copies' } }];
        return api.putBucketReplication({ ...films, role, seen: [], rules });
      },
      (api) => api.getBucketReplication(films),
      isRefused,
      { rules: [{ id: 'first' }] },
    ],
    [
      'PutBucketPolicy',
      (api, id) => api.putBucketPolicy({ ...films, seen: null, policy: policyOf(id) }),
      (api) => api.getBucketPolicy(films),
      isRefused,
      { policy: policyOf('first') },
    ],
    [
      'PutBucketPolicy',
      async (api, id) => {
        // Only the first change sets the policy directly. The second one reaches the same policy
        // by another way, so both ways have to wait for each other.
        if (id === 'first') return await api.putBucketPolicy({ ...films, seen: null, policy: policyOf(id) });
        await aws.client().send(new CreateBucketCommand({ Bucket: 'photos' }));
        const confirmed = { grantDeliveryPermission: true, confirmDeliveryPermission: true };
        // The logs of `photos` go to `films`, so the permission to deliver them is added to the
        // policy of `films`, not to that of the bucket being changed. The statement of the first
        // change has to be still there afterwards.
        const logging = { targetBucket: films.bucketName, targetPrefix: '' };
        return await api.putBucketLogging({ bucketName: 'photos', logging, ...confirmed });
      },
      (api) => api.getBucketPolicy(films),
      isDone,
      { policy: expect.stringMatching(/"first".*logging/) },
    ],
    [
      'PutBucketCors',
      (api, ID) => {
        const rules = [{ ID, AllowedMethods: ['GET'], AllowedOrigins: ['*'] }];
        return api.putBucketCors({ ...films, seen: [], rules });
      },
      (api) => api.getBucketCors(films),
      isRefused,
      { rules: [{ ID: 'first' }] },
    ],
    [
      'PutBucketAcl',
      (api, id) => {
        // The single grant that both changes expect to find. It holds for the first; `public-read`
        // then adds a grant for everyone, so the second no longer matches.
        const seen = [
          { grantee: { type: 'CanonicalUser' as const, id: motosOwner }, permission: 'FULL_CONTROL' },
        ];
        // Two different ACLs, so that the grants read at the end show which change has won.
        const cannedAcl = id === 'first' ? 'public-read' : 'authenticated-read';
        return api.putBucketAcl({ ...films, seen, acl: { cannedAcl } });
      },
      (api) => api.getBucketAcl(films),
      isRefused,
      { acl: { grants: [{}, { grantee: { uri: publicGroups.all } }] } },
    ],
    [
      'PutPublicAccessBlock',
      (api, id) =>
        api.putPublicAccessBlock({
          ...films,
          seen: null,
          config: { BlockPublicAcls: id === 'first', BlockPublicPolicy: true },
        }),
      (api) => api.getPublicAccessBlock(films),
      isRefused,
      { config: { BlockPublicAcls: true } },
    ],
    [
      'PutBucketTagging',
      (api, key) => api.putBucketTagging({ ...films, seen: [], tags: [{ key, value: '' }] }),
      (api) => api.getBucketTagging(films),
      isDone,
      { tags: [{ key: 'second' }, { key: 'first' }] },
    ],
    [
      'PutBucketEncryption',
      (api, id) => {
        // No `seen` is sent here, so there is nothing to compare: the second change is accepted,
        // and its `aws:kms` replaces the `AES256` of the first.
        const encryption = { algorithm: id === 'first' ? 'AES256' : 'aws:kms' };
        return api.putBucketEncryption({ ...films, confirm: true, encryption });
      },
      (api) => api.getBucketEncryption(films),
      isDone,
      { encryption: { algorithm: 'aws:kms' } },
    ],
    [
      'PutBucketVersioning',
      (api, id) => api.putBucketVersioning({ ...films, status: id === 'first' ? 'Suspended' : 'Enabled' }),
      (api) => api.getBucketVersioning(films),
      isDone,
      { status: 'Enabled' },
    ],
  ],
)('a change that begins during a slow %s does not undo it', async (operation, change, read, reply, found) => {
  let second: Promise<object> | undefined;
  // Limited to one use because the second change sends the same operation, and should not start
  // yet another change when its turn comes.
  aws.fault(operation, {
    times: 1,
    meanwhile() {
      // Begun but not awaited. Waiting for it here would hold up the first change until the second
      // is done, while the second waits for the first.
      second = change(session.all, 'second');
      // If it did not wait, it would be done by then.
      return setTimeout(200);
    },
  });
  expect(await change(session.all, 'first')).toMatchObject(isDone);
  // Stays `undefined` if the slowed operation was never sent, and then matches no reply, so a row
  // with a wrong operation name fails here.
  expect(await second).toMatchObject(reply);
  expect(await read(session.all)).toMatchObject(found);
});
