/*
 * Checks the handlers for acceleration, payer and accepted charges against a test server, through
 * the API that the window uses. Faults make the server lose its answers or disregard what a
 * request is about, which separates what was answered from what was done. The server is started
 * once for the file, while each test signs in with a session of its own.
 */
import { ListObjectsV2Command } from '@aws-sdk/client-s3';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { TestBucketSettings } from '../testBucketSettings.ts';

const photos = { bucketName: 'photos' };
let session: TestBucketSettings;

const aws = await startAwsForTests({ bucket: { Bucket: 'photos' } });
beforeEach(() => {
  session = new TestBucketSettings(aws.credentials);
});
afterEach(() => session[Symbol.dispose]());

test('a bucket is neither fast nor paid for by others until somebody says so', async () => {
  const { api } = session;
  // Nothing has been set yet, so both answers are the defaults.
  expect(await api.getBucketAccelerateConfiguration(photos)).toEqual({ success: true, status: 'Suspended' });
  expect(await api.getBucketRequestPayment(photos)).toEqual({ success: true, payer: 'BucketOwner' });
  expect(await api.putBucketAccelerateConfiguration({ ...photos, status: 'Enabled' })).toEqual({
    success: true,
  });
  expect(await api.putBucketRequestPayment({ ...photos, payer: 'Requester' })).toEqual({ success: true });
  expect(await api.getBucketAccelerateConfiguration(photos)).toEqual({ success: true, status: 'Enabled' });
  expect(await api.getBucketRequestPayment(photos)).toEqual({ success: true, payer: 'Requester' });
});

test('a server that answers with its objects is not taken for one with both turned off', async () => {
  session.signIn(aws.credentials, aws.endpoint);
  // A list of objects has neither Status nor Payer. Unless the readers refuse it, it comes out as
  // 'Suspended' and 'BucketOwner', just like a bucket with nothing set.
  aws.fault({ operation: /^GetBucket(Accelerate|RequestPayment)/ }, { ignoreQuery: true });
  const failure = { success: false, code: 'InvalidResponse' };
  expect(await session.api.getBucketAccelerateConfiguration(photos)).toMatchObject(failure);
  expect(await session.api.getBucketRequestPayment(photos)).toMatchObject(failure);
});

test('a change counts as made when it was, whatever was answered', async () => {
  const { api } = session;
  const change = { operation: /^PutBucket(Accelerate|RequestPayment)/ };
  // The puts take effect but their answers do not arrive, so success rests on `isMade` reading the
  // new value back.
  const losesAnswers = aws.fault(change, { cutReplyAfter: 0 });
  expect(await api.putBucketAccelerateConfiguration({ ...photos, status: 'Enabled' })).toEqual({
    success: true,
  });
  expect(await api.putBucketRequestPayment({ ...photos, payer: 'Requester' })).toEqual({ success: true });
  // Ends the first fault, so that the puts below do get an answer.
  losesAnswers();

  session.signIn(aws.credentials, aws.endpoint);
  // The server now answers the puts without changing the settings. They still read 'Enabled' and
  // 'Requester', so a good answer alone must not count as a change.
  aws.fault(change, { ignoreQuery: true });
  const failure = { success: false, code: 'VerificationFailed' };
  expect(await api.putBucketAccelerateConfiguration({ ...photos, status: 'Suspended' })).toMatchObject(
    failure,
  );
  expect(await api.putBucketRequestPayment({ ...photos, payer: 'BucketOwner' })).toMatchObject(failure);
});

test('what S3 cannot do is refused before it is asked', async () => {
  const { api } = session;
  // The status is a valid one, so it is the dot in the name alone that gets this refused.
  const dotted = { bucketName: 'my.bucket', status: 'Suspended' } as const;
  expect(await api.putBucketAccelerateConfiguration(dotted)).toMatchObject({ code: 'InvalidBucketName' });
  expect(await api.putBucketRequestPayment({ ...photos, payer: 'requester' as never })).toEqual({
    success: false,
    error: 'Invalid payer (must be Requester or BucketOwner)',
    code: 'InvalidArgument',
  });
  // The string 'true' is truthy, so only the check of its type keeps it from counting as consent.
  expect(await api.setRequesterPaysAcceptance({ ...photos, accepted: 'true' as never })).toEqual({
    success: false,
    error: 'accepted must be a boolean',
  });
  expect(await api.setRequesterPaysAcceptance({ bucketName: '', accepted: true })).toEqual({
    success: false,
    error: 'bucketName is required',
  });
  // Not one request was sent, so the refusals come from the handlers themselves.
  expect(aws.requests()).toEqual([]);
});

test('charges are accepted for one bucket, until that is taken back', async () => {
  const { api } = session;
  // Consent shows in the headers of later requests, so this sends a listing through the session's
  // own client and looks at the last one that the server got.
  const list = async () => {
    await session.clients.getClient().send(new ListObjectsV2Command({ Bucket: 'photos' }));
    return aws.requests('ListObjectsV2').at(-1)!.headers['x-amz-request-payer'];
  };
  expect(await api.setRequesterPaysAcceptance({ ...photos, accepted: true })).toEqual({
    success: true,
    accepted: true,
  });
  expect(await api.getRequesterPaysAcceptance(photos)).toEqual({ success: true, accepted: true });
  // This name begins with 'photos', so the answer shows that consent goes by the whole name.
  expect(await api.getRequesterPaysAcceptance({ bucketName: 'photos-logs' })).toEqual({
    success: true,
    accepted: false,
  });
  expect(await list()).toBe('requester');
  await api.setRequesterPaysAcceptance({ ...photos, accepted: false });
  expect(await api.getRequesterPaysAcceptance(photos)).toEqual({ success: true, accepted: false });
  // Taking consent back must drop the header altogether, not send it with another value.
  expect(await list()).toBeUndefined();
});

test('who is signed out is told so', async () => {
  session.signOut();
  // The handler gets its client inside answerCoded, so the failure comes back as a reply with a
  // code instead of a rejected call.
  expect(await session.api.getBucketRequestPayment(photos)).toEqual({
    success: false,
    error: 'Not logged in',
    code: 'NotLoggedIn',
  });
});
