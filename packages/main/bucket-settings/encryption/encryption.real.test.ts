/*
 * Tests reading and changing the default encryption through the session's API, against the S3 that
 * startAwsForTests provides. The helpers setRule and rules go to S3 directly with aws.client(), so
 * the tests can prepare and look at a rule without the code under test. A change reads the
 * encryption twice, before and after its write, and many tests depend on which of the two a fault
 * strikes: with "after: 1" the first passes and the second is hit.
 */
import {
  GetBucketEncryptionCommand,
  PutBucketEncryptionCommand,
  type ServerSideEncryptionRule,
} from '@aws-sdk/client-s3';
import type { EncryptionChoice } from '@corvane/bridge/bucket-settings/encryption.ts';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { TestBucketSettings } from '../testBucketSettings.ts';

const photos = { bucketName: 'photos' };
/**
 * Contains ":key/", so the look after a change compares it with the key that S3 names.
 */
const key = 'arn:aws:kms:us-east-1:111122223333:key/1234abcd-12ab-34cd-56ef-1234567890ab';
let session: TestBucketSettings;

const aws = await startAwsForTests({ bucket: { Bucket: 'photos' } });
// A new session for each test, so that a sign-in made by one does not reach the next.
beforeEach(() => {
  session = new TestBucketSettings(aws.credentials);
});
afterEach(() => session[Symbol.dispose]());

const choose = (encryption: EncryptionChoice) =>
  session.api.putBucketEncryption({ ...photos, confirm: true, encryption });
const setRule = (rule: ServerSideEncryptionRule) =>
  aws.client().send(
    new PutBucketEncryptionCommand({
      Bucket: 'photos',
      ServerSideEncryptionConfiguration: { Rules: [rule] },
    }),
  );
const rules = async () => {
  const reply = await aws.client().send(new GetBucketEncryptionCommand({ Bucket: 'photos' }));
  return reply.ServerSideEncryptionConfiguration?.Rules;
};
/** The reply to a choice when the bucket has another rule by the time that it is looked at again. */
async function chooseBefore(rule: ServerSideEncryptionRule, encryption: EncryptionChoice) {
  // The first read, before the write, goes through. The other rule is set during the second, and
  // so replaces the one just written before S3 answers.
  aws.fault('GetBucketEncryption', { after: 1, meanwhile: () => setRule(rule) });
  return await choose(encryption);
}

test('a bucket without a setting gets one, and S3 says which', async () => {
  expect(await session.api.getBucketEncryption(photos)).toEqual({ success: true, encryption: null });
  // The Bucket Key is on although the choice does not mention it: for aws:kms it is left off only
  // by an explicit false.
  const encryption = { algorithm: 'aws:kms', kmsKeyId: key, bucketKeyEnabled: true };
  expect(await choose({ algorithm: 'aws:kms', kmsKeyId: key })).toEqual({ success: true, encryption });
  expect(await session.api.getBucketEncryption(photos)).toEqual({ success: true, encryption });
});

test('a change keeps what the rule says beside it', async () => {
  // A field that a choice never names, so it shows whether the rest of the rule outlives a change.
  const BlockedEncryptionTypes = { EncryptionType: ['SSE-C' as const] };
  await setRule({
    ApplyServerSideEncryptionByDefault: { SSEAlgorithm: 'aws:kms', KMSMasterKeyID: key },
    BucketKeyEnabled: true,
    BlockedEncryptionTypes,
  });
  expect(await choose({ algorithm: 'AES256' })).toEqual({
    success: true,
    encryption: { algorithm: 'AES256', bucketKeyEnabled: false },
  });
  // The Bucket Key is gone rather than false, and the KMS key does not linger beside AES256, which
  // S3 would not take.
  expect(await rules()).toEqual([
    { ApplyServerSideEncryptionByDefault: { SSEAlgorithm: 'AES256' }, BlockedEncryptionTypes },
  ]);
});

test('nothing is changed while what is there cannot be read, or before the user has confirmed', async () => {
  // Strikes the first read as well, so the change stops before its write.
  aws.fault('GetBucketEncryption', { status: 403, code: 'AccessDenied', message: 'Access Denied' });
  const denied = { success: false, code: 'AccessDenied', error: 'Access Denied' };
  expect(await choose({ algorithm: 'AES256' })).toEqual(denied);
  expect(await session.api.getBucketEncryption(photos)).toEqual(denied);
  // The text "true" is no confirmation. The empty algorithm would be refused too, so the code in
  // the reply shows that the confirmation is checked first.
  const unconfirmed = { ...photos, confirm: 'true' as never, encryption: { algorithm: '' } };
  expect(await session.api.putBucketEncryption(unconfirmed)).toMatchObject({ code: 'CONFIRMATION_REQUIRED' });
  // Bucket names have no capital letters, so this one is refused by its form.
  expect(await session.api.getBucketEncryption({ bucketName: 'Photos' })).toMatchObject({
    code: 'InvalidParameter',
  });
  expect(aws.requests('PutBucketEncryption')).toEqual([]);
});

test('nothing is changed once somebody else has signed in', async () => {
  const bob = { accessKeyId: 'AKIASOMEBODYELSE', secretAccessKey: 'secret' };
  // Bob signs in while the first read is under way. The client was held for the earlier sign-in,
  // so asking it for the write fails.
  aws.fault('GetBucketEncryption', { meanwhile: () => session.signIn(bob) });
  expect(await choose({ algorithm: 'AES256' })).toMatchObject({ success: false, code: 'ConnectionChanged' });
  expect(aws.requests('PutBucketEncryption')).toEqual([]);
});

test('a change that S3 took counts, also when the look afterwards fails', async () => {
  // Only the read-back is denied. By then the rule is written, as the last line of the test checks
  // with S3 itself.
  aws.fault('GetBucketEncryption', { after: 1, status: 403, code: 'AccessDenied', message: 'Access Denied' });
  expect(await choose({ algorithm: 'aws:kms' })).toEqual({
    success: true,
    warning: 'S3 accepted the change, but the default encryption could not be read back: Access Denied',
  });
  expect(await rules()).toMatchObject([{ ApplyServerSideEncryptionByDefault: { SSEAlgorithm: 'aws:kms' } }]);
});

// The rows hold the name of the difference, the choice, and the rule that is found instead. In the
// second, the key's last two characters are "ac" in place of "ab", while algorithm and Bucket Key
// agree.
test.each<[string, EncryptionChoice, ServerSideEncryptionRule]>([
  ['algorithm', { algorithm: 'aws:kms' }, { ApplyServerSideEncryptionByDefault: { SSEAlgorithm: 'AES256' } }],
  [
    'key',
    { algorithm: 'aws:kms', kmsKeyId: key },
    {
      ApplyServerSideEncryptionByDefault: { SSEAlgorithm: 'aws:kms', KMSMasterKeyID: `${key.slice(0, -1)}c` },
      BucketKeyEnabled: true,
    },
  ],
  [
    'Bucket Key',
    { algorithm: 'aws:kms', bucketKeyEnabled: false },
    { ApplyServerSideEncryptionByDefault: { SSEAlgorithm: 'aws:kms' }, BucketKeyEnabled: true },
  ],
])('a change that ends in another %s is told as such', async (_, choice, rule) => {
  // toEqual passes over undefined fields, so rows without a key need no case of their own.
  expect(await chooseBefore(rule, choice)).toEqual({
    success: false,
    code: 'VerificationFailed',
    error:
      'S3 accepted the change but the read-back shows a different default encryption. Review it before retrying.',
    encryption: {
      algorithm: rule.ApplyServerSideEncryptionByDefault?.SSEAlgorithm,
      kmsKeyId: rule.ApplyServerSideEncryptionByDefault?.KMSMasterKeyID,
      bucketKeyEnabled: rule.BucketKeyEnabled === true,
    },
  });
});

test('another name of a key is not compared with the ARN that S3 answers with', async () => {
  const rule = {
    ApplyServerSideEncryptionByDefault: { SSEAlgorithm: 'aws:kms' as const, KMSMasterKeyID: key },
    BucketKeyEnabled: true,
  };
  // "alias/photos" has no ":key/" in it, so the ARN found afterwards counts as a match. Algorithm
  // and Bucket Key are still compared.
  expect(await chooseBefore(rule, { algorithm: 'aws:kms', kmsKeyId: 'alias/photos' })).toEqual({
    success: true,
    encryption: { algorithm: 'aws:kms', kmsKeyId: key, bucketKeyEnabled: true },
  });
});

test('a server that answers with its objects is not taken for one without a setting', async () => {
  // Signs in to the same server as a custom endpoint.
  session.signIn(aws.credentials, aws.endpoint);
  // The server now answers as if the request were for the bucket itself, with a list of objects.
  // That must neither read as "no setting" nor let a write follow.
  aws.fault('GetBucketEncryption', { ignoreQuery: true });
  const failure = { success: false, code: 'InvalidResponse' };
  expect(await session.api.getBucketEncryption(photos)).toMatchObject(failure);
  expect(await choose({ algorithm: 'AES256' })).toMatchObject(failure);
  expect(aws.requests('PutBucketEncryption')).toEqual([]);
});
