import { setTimeout } from 'node:timers/promises';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { startAwsForTests } from '../../../test/support/awsForTests.ts';
import { TestBucketSettings } from './testBucketSettings.ts';

type Api = TestBucketSettings['api'];
const films = { bucketName: 'films' };
const expiration = { days: 30 };
const events = ['s3:ObjectCreated:*'];
const role = 'arn:aws:iam::123456789012:role/copies';

let session: TestBucketSettings;
const aws = await startAwsForTests({ bucket: { Bucket: 'films' } });
beforeEach(async () => {
  session = new TestBucketSettings(aws.credentials);
  await session.api.putBucketVersioning({ ...films, status: 'Enabled' });
});
afterEach(() => session[Symbol.dispose]());

const isRefused = { success: false, code: 'SettingsChanged' };
const isDone = { success: true };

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
      'PutBucketTagging',
      (api, key) => api.putBucketTagging({ ...films, seen: [], tags: [{ key, value: '' }] }),
      (api) => api.getBucketTagging(films),
      isDone,
      { tags: [{ key: 'second' }, { key: 'first' }] },
    ],
    [
      'PutBucketEncryption',
      (api, id) => {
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
  aws.fault(operation, {
    times: 1,
    meanwhile() {
      second = change(session.api, 'second');
      // If it did not wait, it would be done by then.
      return setTimeout(200);
    },
  });
  expect(await change(session.api, 'first')).toMatchObject(isDone);
  expect(await second).toMatchObject(reply);
  expect(await read(session.api)).toMatchObject(found);
});
