/*
 * Drives the access point requests of `session.api` end to end against one test AWS that the whole
 * file shares. Each test gets a session of its own, so sign-in state does not leak from one into
 * the next. What a test expects is checked twice where it matters: in the answer that the window
 * would get, and in the requests that `aws` has recorded.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { TestBucketSettings } from '../testBucketSettings.ts';

/**
 * The bucket lies in `eu-west-1`, which is why the expected ARN names that Region although no
 * request to create an access point mentions it.
 */
const aws = await startAwsForTests({
  bucket: { Bucket: 'films', CreateBucketConfiguration: { LocationConstraint: 'eu-west-1' } },
  answers: [
    {
      // A Region with more access points than AWS lists at once.
      match: { service: 's3-control', region: 'eu-north-1' },
      // A request without a token gets `first` and the token `more`; the one that brings the token
      // gets `last` and no token, which ends the paging.
      reply({ query: { nextToken } }) {
        const [name, more] = nextToken ? ['last', ''] : ['first', '<NextToken>more</NextToken>'];
        const list = `<AccessPointList><AccessPoint><Name>${name}</Name></AccessPoint></AccessPointList>`;
        return new Response(`<ListAccessPointsResult>${list}${more}</ListAccessPointsResult>`);
      },
    },
  ],
});
let session: TestBucketSettings;
beforeEach(() => {
  session = new TestBucketSettings(aws.credentials);
});
afterEach(() => session[Symbol.dispose]());

const films = { bucketName: 'films' };
const guests = { ...films, name: 'guests' };
const arn = 'arn:aws:s3:eu-west-1:123456789012:accesspoint/guests';
/**
 * Two policies made here differ in `Effect` alone, so telling them apart takes a comparison of
 * their content.
 */
const policyFor = (Effect: string) =>
  JSON.stringify({
    Version: '2012-10-17',
    Statement: [{ Effect, Principal: { AWS: '123456789012' }, Action: 's3:GetObject', Resource: `${arn}/*` }],
  });

test('an access point is made, read and deleted where its bucket is', async () => {
  // The spaces around the name and the VPC ID must be gone from what is stored. Of the four blocks
  // only one is given, and the other three are expected to come back as `true`.
  const made = await session.api.createAccessPoint({
    ...films,
    name: ' guests ',
    vpcId: ' vpc-0123abcd ',
    publicAccessBlock: { blockPublicPolicy: false },
  });
  expect(made).toEqual({ success: true, accessPointArn: arn, alias: expect.stringMatching(/-s3alias$/) });
  const { alias } = made as { alias: string };
  const summary = { name: 'guests', bucket: 'films', networkOrigin: 'VPC', accessPointArn: arn, alias };
  expect(await session.api.listAccessPoints(films)).toEqual({ success: true, accessPoints: [summary] });
  expect(await session.api.getAccessPoint(guests)).toEqual({
    success: true,
    accessPoint: {
      ...summary,
      publicAccessBlock: {
        blockPublicAcls: true,
        blockPublicPolicy: false,
        ignorePublicAcls: true,
        restrictPublicBuckets: true,
      },
      creationDate: expect.stringMatching(/^\d{4}-.*Z$/),
      endpoints: expect.objectContaining({ ipv4: expect.any(String) }),
    },
  });
  // With neither bucket nor Region given, the access point in `eu-west-1` is not found; naming its
  // Region brings it back without naming the bucket.
  expect(await session.api.listAccessPoints({})).toEqual({ success: true, accessPoints: [] });
  expect(await session.api.listAccessPoints({ region: 'eu-west-1' })).toMatchObject({
    accessPoints: [summary],
  });
  expect(await session.api.deleteAccessPoint(guests)).toEqual({ success: true });
  expect(await session.api.listAccessPoints(films)).toEqual({ success: true, accessPoints: [] });
  // Seven requests came before this, five of them with the bucket's name. Two lookups of the
  // bucket and one of the account show that the results are kept between requests.
  expect(aws.requests('HeadBucket')).toHaveLength(2);
  expect(aws.requests('GetCallerIdentity')).toHaveLength(1);
});

test('a list is read to its end', async () => {
  expect(await session.api.listAccessPoints({ region: 'eu-north-1' })).toMatchObject({
    accessPoints: [{ name: 'first' }, { name: 'last' }],
  });
});

test('what was done counts as done although its answer was lost, and a name that is taken does not', async () => {
  // The change reaches AWS but its reply is cut off, once. Only reading the access point back can
  // then show that the change was made.
  const lost = { cutReplyAfter: 0, times: 1 };
  aws.fault({ service: 's3-control', method: 'PUT' }, lost);
  expect(await session.api.createAccessPoint(guests)).toMatchObject({ success: true, accessPointArn: arn });
  // An equal access point exists, yet this time AWS did answer, so its refusal stands and is not
  // taken for a success.
  expect(await session.api.createAccessPoint(guests)).toMatchObject({ code: 'AccessPointAlreadyOwnedByYou' });
  aws.fault({ service: 's3-control', method: 'DELETE' }, lost);
  expect(await session.api.deleteAccessPoint(guests)).toEqual({ success: true });
  // The same holds for deleting: that nothing is there counts as success only after a lost answer.
  expect(await session.api.deleteAccessPoint(guests)).toMatchObject({ code: 'NoSuchAccessPoint' });
});

test('a policy replaces only the one that the user has seen', async () => {
  // Taken off `api` and called on their own, so the handlers must not rely on `this`.
  const { putAccessPointPolicy, getAccessPointPolicy, deleteAccessPointPolicy } = session.api;
  const [allow, deny] = [policyFor('Allow'), policyFor('Deny')];
  await session.api.createAccessPoint(guests);
  expect(await getAccessPointPolicy(guests)).toEqual({ success: true, policy: null });
  expect(await putAccessPointPolicy({ ...guests, policy: allow, seen: null })).toEqual({ success: true });
  expect(await getAccessPointPolicy(guests)).toEqual({ success: true, policy: allow });

  const changed = { code: 'SettingsChanged', error: expect.stringContaining('The access point policy') };
  // `seen: null` claims that there was no policy, but `allow` is stored by now.
  expect(await putAccessPointPolicy({ ...guests, policy: deny, seen: null })).toMatchObject(changed);
  expect(await deleteAccessPointPolicy({ ...guests, seen: deny })).toMatchObject(changed);
  // What was seen is right here, so the request gets as far as AWS, which refuses the broken JSON
  // itself.
  expect(await putAccessPointPolicy({ ...guests, policy: '{', seen: allow })).toMatchObject({
    code: 'MalformedPolicy',
  });
  // None of the three refused changes has touched the stored policy.
  expect(await getAccessPointPolicy(guests)).toEqual({ success: true, policy: allow });
  expect(await deleteAccessPointPolicy({ ...guests, seen: allow })).toEqual({ success: true });
  expect(await getAccessPointPolicy(guests)).toEqual({ success: true, policy: null });
});

// The VPC IDs fail for capital letters and for having nine digits, where the eight of
// `vpc-0123abcd` pass in the first test.
test.each([
  [{ name: ' ' }, 'Access point name is required', 'InvalidParameter'],
  [{ vpcId: 'vpc-0123ABCD' }, 'VPC ID must be vpc- followed by', 'InvalidParameter'],
  [{ vpcId: 'vpc-012345678' }, 'VPC ID must be vpc- followed by', 'InvalidParameter'],
  [{ region: 'us-east' }, 'A valid AWS Region is required', 'Error'],
])('%j is refused before anything is sent', async (wrong, error, code) => {
  expect(await session.api.createAccessPoint({ ...guests, ...wrong })).toEqual({
    success: false,
    error: expect.stringContaining(error),
    code,
  });
  // Not even the account or the bucket has been looked up.
  expect(aws.requests()).toEqual([]);
});

test('the keys of a compatible server never reach AWS', async () => {
  using atServer = new TestBucketSettings(aws.credentials, aws.endpoint);
  // All three requests start while the array is built; the loop only awaits their answers.
  for (const answer of [
    atServer.api.listAccessPoints(films),
    atServer.api.createAccessPoint(guests),
    atServer.api.getAccessPointPolicy(guests),
  ])
    expect(await answer).toMatchObject({ code: 'UNSUPPORTED_ENDPOINT' });
  session.signOut();
  expect(await session.api.listAccessPoints(films)).toMatchObject({ code: 'NotLoggedIn' });
  expect(aws.requests()).toEqual([]);
});

test('a failure names its reason', async () => {
  expect(await session.api.listAccessPoints({ bucketName: 'none' })).toMatchObject({
    error: 'There is no bucket of this name.',
  });
  // The session is new and does not know its account yet, so the lookup that fails here comes
  // first. AWS's code is passed on unchanged, its message behind a prefix.
  aws.fault('GetCallerIdentity', { status: 403, code: 'ExpiredToken', message: 'Too old' });
  expect(await session.api.listAccessPoints(films)).toEqual({
    success: false,
    error: 'Account ID not available: Too old',
    code: 'ExpiredToken',
  });
});
