/*
 * Sends the specialist resource and distribution requests through a test session to the AWS that
 * the test support starts. That AWS is shared by the whole file, but it is erased and given a new
 * session before each test. A test therefore sets up its faults first and then calls the api, and
 * checks the reply or, where nothing may be made, that no CloudFront request went out.
 */
import { distributionRequests } from '@corvane/bridge/delivery/distributions.ts';
import {
  type SpecialistResourceType,
  specialistRequests,
} from '@corvane/bridge/delivery/specialistResources.ts';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { clientOf } from '../../testing/testClient.ts';
import { TestSession } from '../../testing/testSession.ts';
import { registerCloudFront } from '../registerCloudFront.ts';

class TestSpecialists extends TestSession {
  /**
   * Set once super() has returned and before registerCloudFront runs, so the registry must come
   * from the base class.
   */
  readonly api = clientOf(this.registry, { ...distributionRequests, ...specialistRequests });

  constructor(...signIn: ConstructorParameters<typeof TestSession>) {
    super(...signIn);
    registerCloudFront(this.registry, this);
  }
}

const aws = await startAwsForTests();
let session: TestSpecialists;
let api: TestSpecialists['api'];
beforeEach(async () => {
  // Otherwise the policy "short" of the first test would still be there when a later test makes it
  // and expects success.
  await aws.erase();
  session = new TestSpecialists(aws.credentials);
  api = session.api;
});
afterEach(() => session[Symbol.dispose]());

const create = (type: SpecialistResourceType, config: unknown) =>
  api.createCloudFrontSpecialistResource({ type, config, confirm: true });
const cachePolicy = { Name: 'short', MinTTL: 0, DefaultTTL: 60 };
const denied = (path: RegExp) =>
  aws.fault({ service: 'cloudfront', path }, { status: 403, code: 'AccessDenied', times: 1 });

test('what is made is listed, and who may not see one kind still sees the others', async () => {
  expect(await create('cache-policy', cachePolicy)).toMatchObject({
    success: true,
    resource: { CachePolicyConfig: cachePolicy },
  });
  const StagingDistributionDnsNames = { Quantity: 1, Items: ['e2.cloudfront.net'] };
  await create('continuous-deployment', { Enabled: false, StagingDistributionDnsNames });
  denied(/realtime-log-config/);
  denied(/field-level-encryption/);
  // Arrays must match in length here, so there are exactly two cache policies: {} accepts whatever
  // comes first, and the second is the one made above. Two refused kinds leave success true.
  expect(await api.listCloudFrontSpecialistResources()).toMatchObject({
    success: true,
    cachePolicies: [{}, { CachePolicy: { CachePolicyConfig: cachePolicy } }],
    originRequestPolicies: [],
    responseHeadersPolicies: [],
    continuousDeploymentPolicies: [
      { ContinuousDeploymentPolicy: { ContinuousDeploymentPolicyConfig: { StagingDistributionDnsNames } } },
    ],
    unavailable: [
      { category: 'realtimeLogConfigs', action: 'cloudfront:ListRealtimeLogConfigs', code: 'AccessDenied' },
      { category: 'fieldLevelEncryptionConfigs', label: 'Field-level encryption' },
    ],
  });
});

test('who may see nothing hears that of each kind', async () => {
  // One refusal for each of the six kinds: the four lists and the two unavailable ones of the test
  // above.
  aws.fault({ service: 'cloudfront' }, { status: 403, code: 'AccessDenied', times: 6 });
  const reply = await api.listCloudFrontSpecialistResources();
  expect(reply).toMatchObject({ success: false, code: 'AccessDenied' });
  expect(reply.unavailable).toHaveLength(6);
});

// DefaultTtl differs from DefaultTTL only in case, typeof calls an array an object, too, and
// toString is inherited by plain objects, so a bare lookup by type would find something.
test.each([
  ['cache-policy', { ...cachePolicy, DefaultTtl: 5 }, '“DefaultTtl”'],
  ['realtime-log', { Name: 'log', SampleRate: 5 }, '“SampleRate”'],
  ['cache-policy', [], 'Configuration must be a JSON object'],
  ['toString', cachePolicy, 'Unsupported CloudFront specialist resource type'],
])('nothing is made of what CloudFront would take for something else: %#', async (type, config, error) => {
  expect(await create(type as SpecialistResourceType, config)).toMatchObject({
    success: false,
    error: expect.stringContaining(error),
  });
  const unconfirmed = { type: 'cache-policy', config: cachePolicy, confirm: false } as const;
  expect(await api.createCloudFrontSpecialistResource(unconfirmed)).toMatchObject({
    code: 'CONFIRMATION_REQUIRED',
  });
  expect(aws.requests({ service: 'cloudfront' })).toEqual([]);
});

test('a policy whose answer got lost is found, and not made twice', async () => {
  // The policy is made, but nothing of the reply arrives. The second call shows that a real
  // duplicate is still reported and not mistaken for a lost answer.
  aws.fault({ service: 'cloudfront', method: 'POST' }, { cutReplyAfter: 0, times: 1 });
  expect(await create('cache-policy', cachePolicy)).toMatchObject({ success: true });
  expect(await create('cache-policy', cachePolicy)).toMatchObject({ code: 'CachePolicyAlreadyExists' });
});

test('a staging distribution becomes production, and nothing else does', async () => {
  // The reference is also the comment, which later tells whose configuration a distribution has.
  const make = async (CallerReference: string, more: object = {}) => {
    const origin = { Id: 'files', DomainName: 'files.s3.us-east-1.amazonaws.com' };
    const reply = await api.createDistribution({
      CallerReference,
      Comment: CallerReference,
      Enabled: true,
      Origins: { Quantity: 1, Items: [{ ...origin, S3OriginConfig: { OriginAccessIdentity: '' } }] },
      DefaultCacheBehavior: {
        TargetOriginId: 'files',
        ViewerProtocolPolicy: 'https-only',
        CachePolicyId: '658327ea-f89d-4fab-a63d-7e88639e58f6',
      },
      ViewerCertificate: { CloudFrontDefaultCertificate: true },
      ...more,
    });
    if (!reply.success) throw new Error(reply.error);
    return reply.distribution.Id;
  };
  const primaryDistributionId = await make('production');
  const other = await make('other');
  const staging = await make('tested', { Staging: true });
  const promote = (stagingDistributionId: string, primary = primaryDistributionId) =>
    api.promoteCloudFrontStagingDistribution({
      primaryDistributionId: primary,
      stagingDistributionId,
      confirm: true,
    });
  expect(await promote(other)).toMatchObject({
    error: 'The selected staging distribution is not marked as staging',
  });
  // Both arguments are wrong here, as "other" is not a staging distribution either: the complaint
  // about the primary has to come first.
  expect(await promote(other, staging)).toMatchObject({
    error: 'The primary distribution cannot itself be a staging distribution',
  });
  expect(await promote(primaryDistributionId)).toMatchObject({ code: 'ValidationError' });
  expect(await promote(staging)).toMatchObject({ success: true });
  // The primary keeps its ID and takes over the configuration of "tested", except for the staging
  // mark.
  expect(await api.getDistribution(primaryDistributionId)).toMatchObject({
    distribution: { DistributionConfig: { Comment: 'tested', Staging: false } },
  });
});
