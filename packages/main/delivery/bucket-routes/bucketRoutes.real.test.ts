/*
 * Requests for the routes to a bucket go through the registered handlers to a local CloudFront.
 * Each test begins with an erased AWS and a new session, creates distributions with the SDK's own
 * client, and asks through `session.api`. The flag `isStuck` and the faults bend CloudFront's
 * answers while a request is under way, and the count of requests shows what was never sent.
 */
import {
  type CacheBehavior,
  CloudFrontClient,
  CreateDistributionCommand,
  type DistributionConfig,
  type Origin,
} from '@aws-sdk/client-cloudfront';
import { bucketRouteRequests } from '@corvane/bridge/delivery/bucketRoutes.ts';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { clientOf } from '../../testing/testClient.ts';
import { TestSession } from '../../testing/testSession.ts';
import { registerCloudFront } from '../registerCloudFront.ts';

/**
 * The field `api` is set up as soon as `super` returns, thus before the handlers are registered;
 * they need to be there only by the first call.
 */
class TestRoutes extends TestSession {
  readonly api = clientOf(this.registry, bucketRouteRequests);

  constructor(...signIn: ConstructorParameters<typeof TestSession>) {
    super(...signIn);
    registerCloudFront(this.registry, this);
  }
}

let session: TestRoutes;
/** Lets CloudFront name the same next page again and again. */
let isStuck: boolean;
/**
 * This page has a next marker but no items. Whoever follows it asks without a marker, then with
 * E1, and is sent to E1 once more.
 */
const page = '<DistributionList><NextMarker>E1</NextMarker></DistributionList>';
/**
 * The flag is read at each request, so a test can switch the answer on halfway.
 */
const aws = await startAwsForTests({
  answers: [{ match: ({ service }) => isStuck && service === 'cloudfront', reply: () => new Response(page) }],
});
beforeEach(async () => {
  // The flag outlives a test, and some leave it on, so it is reset before each one.
  isStuck = false;
  await aws.erase();
  session = new TestRoutes(aws.credentials);
});
afterEach(() => session[Symbol.dispose]());

/**
 * CloudFront wants the number of items beside them, and it has to be right.
 */
const list = <Item>(...Items: Item[]) => ({ Quantity: Items.length, Items });
const origin = (Id: string, DomainName: string, OriginPath = ''): Origin => ({ Id, DomainName, OriginPath });
const behavior = (TargetOriginId: string, PathPattern = '') => {
  const ViewerProtocolPolicy = 'redirect-to-https';
  const ForwardedValues = { QueryString: false, Cookies: { Forward: 'none' } };
  return { TargetOriginId, PathPattern, ViewerProtocolPolicy, ForwardedValues, MinTTL: 0 } as CacheBehavior;
};
const client = new CloudFrontClient({
  endpoint: aws.endpoint,
  region: 'us-east-1',
  credentials: aws.credentials,
});
/**
 * Requests go to the first origin by default, and `config` comes last so that it can replace any
 * of these settings. The reference has to be new each time, as CloudFront takes it for the mark of
 * a repeated request.
 */
async function distribute(config: Partial<DistributionConfig> & Pick<DistributionConfig, 'Origins'>) {
  const { Distribution } = await client.send(
    new CreateDistributionCommand({
      DistributionConfig: {
        CallerReference: crypto.randomUUID(),
        Comment: '',
        Enabled: true,
        DefaultCacheBehavior: behavior(config.Origins?.Items?.[0]?.Id ?? ''),
        ...config,
      },
    }),
  );
  return Distribution!;
}

const ask = (bucketName: string) => session.api.cloudFrontListBucketRoutes({ bucketName });
const photos = { Origins: list(origin('files', 'photos.s3.amazonaws.com')) };

test('finds every way on which a distribution comes to the bucket', async () => {
  // “app” comes first and so takes the default requests, which is why neither route to the bucket
  // has them. The capital in “Photos” must not matter, and the alias with a wildcard must be
  // missing from the answer.
  const { Id, DomainName } = await distribute({
    Aliases: list('cdn.example.com', '*.example.com', 'files.example.com'),
    Origins: list(
      origin('app', 'app.example.com'),
      origin('media', 'Photos.s3.eu-west-1.amazonaws.com', '/media'),
      origin('site', 'photos.s3-website-eu-west-1.amazonaws.com'),
    ),
    CacheBehaviors: list(behavior('media', 'media/*'), behavior('app', '*.mp4')),
  });
  // This bucket's name ends in “photos”, yet it must not appear among the routes to “photos”.
  // Being disabled does not hide a distribution either.
  await distribute({ Enabled: false, Origins: list(origin('other', 'more-photos.s3.amazonaws.com')) });
  const common = {
    distributionId: Id,
    domainName: DomainName,
    aliases: ['cdn.example.com', 'files.example.com'],
    enabled: true,
    status: expect.any(String),
    defaultTargetsOrigin: false,
  };
  expect(await ask('photos')).toEqual({
    success: true,
    routes: [
      {
        ...common,
        originId: 'media',
        originPath: '/media',
        originKind: 'rest',
        behaviors: [
          { pathPattern: 'media/*', targetsOrigin: true },
          { pathPattern: '*.mp4', targetsOrigin: false },
        ],
      },
      {
        ...common,
        originId: 'site',
        originPath: '',
        originKind: 'website',
        behaviors: [
          { pathPattern: 'media/*', targetsOrigin: false },
          { pathPattern: '*.mp4', targetsOrigin: false },
        ],
      },
    ],
  });
  expect(await ask('more-photos')).toMatchObject({
    routes: [{ enabled: false, originPath: '', defaultTargetsOrigin: true }],
  });
});

test('looks through all pages, but never twice through one', async () => {
  // One more than the 100 that CloudFront puts in a page at most, so the last is found only by
  // following the marker.
  await Promise.all(Array.from({ length: 101 }, () => distribute(photos)));
  expect(await ask('photos')).toMatchObject({ success: true, routes: { length: 101 } });
  isStuck = true;
  const error = 'CloudFront returned a repeated distribution marker';
  expect(await ask('photos')).toMatchObject({ success: false, error });
});

test('says what right is missing', async () => {
  const message = 'User ada is not authorized.';
  aws.fault({ service: 'cloudfront' }, { status: 403, code: 'AccessDenied', message });
  expect(await ask('photos')).toEqual({
    success: false,
    code: 'AccessDenied',
    error: `Access denied for cloudfront:ListDistributions. Check the active profile's permissions. AWS: ${message}`,
  });
});

test('asks AWS for its own buckets alone, and as who is still signed in', async () => {
  expect(await ask('a')).toMatchObject({ success: false, error: 'A valid bucket name is required' });
  // The sign-in changes while the first page is on its way. As `isStuck` promises another page, a
  // second request would follow if nobody checked; the count of 1 proves that none did, and also
  // that the name “a” was refused without asking CloudFront.
  const bob = { ...aws.credentials, accessKeyId: 'AKIABOB' };
  isStuck = true;
  aws.fault({ service: 'cloudfront' }, { meanwhile: () => session.signIn(bob) });
  expect(await ask('photos')).toMatchObject({ success: false, code: 'ConnectionChanged' });
  expect(aws.requests({ service: 'cloudfront' })).toHaveLength(1);

  session.signIn(aws.credentials, aws.endpoint);
  expect(await ask('photos')).toEqual({
    success: false,
    code: 'UNSUPPORTED_ENDPOINT',
    error: 'CloudFront tools are AWS-only and are unavailable while an S3-compatible endpoint is active.',
  });
  // Still 1: with an endpoint of its own the session is refused before anything is sent.
  expect(aws.requests({ service: 'cloudfront' })).toHaveLength(1);
});
