/*
 * Tests the requests for Multi-Region Access Points through TestBucketSettings against an AWS
 * started for the tests. The paths ending in /routes are answered here, from the shared text in
 * routes, which a PATCH replaces and which is set anew before each test. Much of what is checked
 * is which Regions were asked and in what order, since that shows when the code moves on to
 * another Region and when it must not.
 */
import { CreateBucketCommand } from '@aws-sdk/client-s3';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { textOf } from '../../../../test/aws/xml.ts';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { TestBucketSettings } from '../testBucketSettings.ts';

/** The routes as AWS keeps them, in its XML. */
let routes: string;
/**
 * The reply reads arn and routes only when a request arrives. That is why arn may be declared
 * further down, as long as nothing asks for routes before then.
 */
const aws = await startAwsForTests({
  bucket: { Bucket: 'films' },
  answers: [
    {
      match: { service: 's3-control', path: /\/routes$/ },
      reply({ method }, body) {
        // A change is kept as the XML that was sent, so a later read gives back just what was
        // submitted.
        if (method === 'PATCH') routes = textOf(body, 'RouteUpdates') ?? '';
        return new Response(`<Result><Mrap>${arn}</Mrap><Routes>${routes}</Routes></Result>`);
      },
    },
  ],
});
const arn = 'arn:aws:s3::123456789012:accesspoint/m1.mrap';
let session: TestBucketSettings;
beforeEach(async () => {
  routes = '<Route><Bucket>films</Bucket><Region>us-east-1</Region></Route>';
  // The second bucket is put in another Region than us-east-1, as the buckets of one access point
  // must lie in different Regions.
  const CreateBucketConfiguration = { LocationConstraint: 'eu-west-1' } as const;
  await aws.client().send(new CreateBucketCommand({ Bucket: 'copies', CreateBucketConfiguration }));
  session = new TestBucketSettings(aws.credentials);
});
afterEach(() => session[Symbol.dispose]());

/**
 * A Set keeps the order of first appearance, so this tells in which order Regions were first tried
 * and hides repeated requests to the same one.
 */
const regionsAsked = () => [...new Set(aws.requests({ service: 's3-control' }).map(({ region }) => region))];

test('one is made, followed, read and deleted through us-west-2', async () => {
  const { api } = session;
  const wanted = { name: 'everywhere', buckets: ['films', 'copies'] };
  expect(await api.createMultiRegionAccessPoint({ ...wanted, confirm: false })).toMatchObject({
    code: 'CONFIRMATION_REQUIRED',
  });
  const begun = await api.createMultiRegionAccessPoint({ ...wanted, confirm: true });
  const { requestTokenArn } = begun as { requestTokenArn: string };
  expect(await api.getMultiRegionAccessPointOperation({ requestTokenArn })).toMatchObject({
    operation: { requestTokenArn, operation: 'CreateMultiRegionAccessPoint', status: 'SUCCEEDED' },
  });
  const list = await api.listMultiRegionAccessPoints();
  expect(list).toMatchObject({
    accountId: '123456789012',
    managementRegion: 'us-west-2',
    accessPoints: [
      { name: 'everywhere', status: 'READY', regions: [{ bucket: 'films' }, { bucket: 'copies' }] },
    ],
  });
  const { accessPoints } = list as unknown as { accessPoints: [{ alias: string }] };
  const { alias } = accessPoints[0];
  // The blanks around the name are trimmed before the lookup.
  expect(await api.getMultiRegionAccessPoint({ name: ' everywhere ' })).toMatchObject({
    accessPoint: {
      arn: `arn:aws:s3::123456789012:accesspoint/${alias}`,
      globalEndpoint: `https://${alias}.accesspoint.s3-global.amazonaws.com`,
      publicAccessBlock: { BlockPublicPolicy: true },
    },
  });
  // The confirmation is compared as typed. The blank at its end makes it differ from the name, so
  // nothing is deleted until it is taken away.
  const deletion = { name: 'everywhere', confirmation: 'everywhere ' };
  expect(await api.deleteMultiRegionAccessPoint(deletion)).toMatchObject({ code: 'CONFIRMATION_REQUIRED' });
  deletion.confirmation = 'everywhere';
  expect(await api.deleteMultiRegionAccessPoint(deletion)).toMatchObject({ success: true });
  expect(await api.listMultiRegionAccessPoints()).toMatchObject({ accessPoints: [] });
  // Holds for the whole test: making, following, listing, reading and deleting all went to the one
  // managing Region, although a bucket lies in eu-west-1.
  expect(regionsAsked()).toEqual(['us-west-2']);
});

test('routes are read and changed through another Region while us-west-2 is out of reach', async () => {
  const { getMultiRegionAccessPointRoutes: read, updateMultiRegionAccessPointRoutes: update } = session.api;
  const mrapArn = arn;
  // The XML set before the test has no dial, which is read as 0. One route with none active is
  // neither all active nor exactly one active, hence MULTI_ACTIVE below.
  const route = { bucket: 'films', region: 'us-east-1', trafficDialPercentage: 0 };
  expect(await read({ mrapArn })).toEqual({
    success: true,
    mrapArn,
    mode: 'MULTI_ACTIVE',
    failoverControlRegion: 'us-west-2',
    routes: [route],
  });
  // Cuts off us-west-2 and us-east-1, the first two to be tried, so that ap-southeast-2 is the
  // first Region to answer.
  aws.fault({ service: 's3-control', region: /^us-/ }, { cutRequestAfter: 0 });
  const other = { region: 'eu-west-1', trafficDialPercentage: 100 };
  const change = { mrapArn, routes: [route, other], confirmation: 'FAILOVER' };
  expect(await update({ ...change, confirmation: 'failover' })).toMatchObject({
    code: 'CONFIRMATION_REQUIRED',
  });
  // One of the two routes is at 100, which makes it ACTIVE_PASSIVE.
  expect(await update(change)).toMatchObject({ mode: 'ACTIVE_PASSIVE', convergenceExpectedMinutes: 2 });
  expect(await read({ mrapArn })).toMatchObject({
    failoverControlRegion: 'ap-southeast-2',
    routes: [route, other],
  });
  expect(regionsAsked()).toEqual(['us-west-2', 'us-east-1', 'ap-southeast-2']);
});

test('what AWS refuses is asked of no other Region, and nothing of a compatible server', async () => {
  // A 403 is an answer and no broken connection, so trying the other Regions would only repeat the
  // refusal.
  aws.fault({ service: 's3-control' }, { status: 403, code: 'AccessDenied' });
  expect(await session.api.getMultiRegionAccessPointRoutes({ mrapArn: arn })).toMatchObject({
    code: 'AccessDenied',
  });
  expect(regionsAsked()).toEqual(['us-west-2']);
  // Takes the fault away and starts the record of requests afresh, so the last check sees only
  // what the compatible server was asked.
  aws.reset();
  using atServer = new TestBucketSettings(aws.credentials, aws.endpoint);
  expect(await atServer.api.getMultiRegionAccessPointRoutes({ mrapArn: arn })).toMatchObject({
    code: 'UNSUPPORTED_ENDPOINT',
  });
  expect(aws.requests()).toEqual([]);
});
