/*
 * Drives the CloudFront requests through a session's client against one test AWS server, and
 * checks both the replies and what the server holds afterwards. The server is started once; before
 * each test it is erased and a new session signs in with its credentials, so no test builds on
 * another's distributions. The helpers make a small configuration that is accepted, and the cases
 * change it from there. Refusals are checked by their message and, where it matters, by the
 * absence of requests to the server.
 */
import { type DistributionConfig, distributionRequests } from '@corvane/bridge/delivery/distributions.ts';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { clientOf } from '../../testing/testClient.ts';
import { TestSession } from '../../testing/testSession.ts';
import { registerCloudFront } from '../registerCloudFront.ts';

/**
 * A session that has the CloudFront handlers on its own registry, with a client that calls them
 * through that registry. The field is set once `super` has returned, so `this.registry` is there
 * to build the client from.
 */
class TestDistributions extends TestSession {
  readonly api = clientOf(this.registry, distributionRequests);

  constructor(...signIn: ConstructorParameters<typeof TestSession>) {
    super(...signIn);
    // The session also serves as the handlers' services, so a later `signIn` on it changes what
    // they work with.
    registerCloudFront(this.registry, this);
  }
}

/**
 * Awaited at the top level, because the tests below read its credentials and its record of
 * requests.
 */
const aws = await startAwsForTests();
let session: TestDistributions;
let api: TestDistributions['api'];
beforeEach(async () => {
  // Erased before the test rather than after it, so that a test which failed halfway leaves
  // nothing to the next one.
  await aws.erase();
  session = new TestDistributions(aws.credentials);
  api = session.api;
});
// A hook has no `using` scope that would end with the test, so the disposal is called by hand.
afterEach(() => session[Symbol.dispose]());

const host = 'photos.s3.eu-west-1.amazonaws.com';
/**
 * The count always agrees with the items here. A case that needs a wrong count writes the object
 * out, such as a Quantity of 2 beside one item.
 */
const list = (...Items: unknown[]) => ({ Quantity: Items.length, Items });
/**
 * Its Id is what `behavior.TargetOriginId` names; a case that changes only one of the two is
 * refused for its missing target.
 */
const origin = { Id: 'photos', DomainName: host, S3OriginConfig: { OriginAccessIdentity: '' } };
const behavior = {
  TargetOriginId: 'photos',
  ViewerProtocolPolicy: 'redirect-to-https',
  CachePolicyId: '658327ea-f89d-4fab-a63d-7e88639e58f6',
};
/**
 * The ARN has to be from us-east-1, although the bucket is in eu-west-1, and a certificate of
 * one's own is accepted only with `sni-only`.
 */
const certificate = {
  ACMCertificateArn: 'arn:aws:acm:us-east-1:123456789012:certificate/1a2b-3c',
  SSLSupportMethod: 'sni-only',
};
/**
 * Members of `more` replace whole top-level members and are not merged into them: `configOf({
 * Origins: list() })` has no origin left.
 */
const configOf = (more: DistributionConfig = {}): DistributionConfig => ({
  CallerReference: 'first',
  Comment: '',
  Enabled: true,
  Origins: list(origin),
  DefaultCacheBehavior: behavior,
  ViewerCertificate: { CloudFrontDefaultCertificate: true },
  ...more,
});

/**
 * Unwraps a reply that has to succeed. A refusal throws with the whole reply in its message, so
 * the test fails where the request was made and not at a later undefined member.
 */
async function done<Reply extends { success: boolean }>(asked: Promise<Reply>) {
  const reply = await asked;
  if (!reply.success) throw new Error(JSON.stringify(reply));
  return reply as Extract<Reply, { success: true }>;
}

test('a distribution is made, changed, and deleted once it is disabled', async () => {
  // Both names are the same once trimmed and in lower case, so two items with a Quantity of 2 have
  // to become one item with a Quantity of 1.
  const Aliases = list(' WWW.example.com', 'www.example.com');
  const made = await done(api.createDistribution(configOf({ Aliases, ViewerCertificate: certificate })));
  const { Id, ARN, DomainName, DistributionConfig: config } = made.distribution;
  expect(config.Aliases).toEqual(list('www.example.com'));
  expect(await api.listDistributions()).toEqual({
    success: true,
    distributions: [{ Id, ARN, DomainName, Status: 'Deployed', Enabled: true, Comment: '' }],
  });

  const { eTag } = await done(api.getDistribution(Id));
  expect(await api.zavuDeliveryGetDistribution({ distributionId: Id })).toMatchObject({ eTag });
  // The distribution is still enabled, which the handler finds by reading it, before it sends any
  // deletion.
  expect(await api.deleteDistribution({ id: Id, eTag })).toMatchObject({
    error:
      'Distribution must be disabled before it can be deleted. Please disable it first and wait for the change to propagate.',
  });
  // An update takes the whole configuration, so the one read before goes back with a single member
  // changed.
  const off = await done(api.updateDistribution({ id: Id, config: { ...config, Enabled: false }, eTag }));
  expect(off.distribution.DistributionConfig).toEqual({ ...config, Enabled: false });
  // The change above gave the distribution a new ETag, so the old one no longer fits. The deletion
  // below therefore uses `off.eTag`.
  expect(await api.updateDistribution({ id: Id, config, eTag })).toMatchObject({
    code: 'PreconditionFailed',
    error: 'Distribution was modified. Please refresh and try again.',
  });
  await done(api.deleteDistribution({ id: Id, eTag: off.eTag }));
  expect(await api.listDistributions()).toEqual({ success: true, distributions: [] });
});

// Checks stop at the first failure, so their order decides the message. The row with
// `*.exa_mple.com` lacks an ACM certificate too, but is told about the name, as names are checked
// first.
test.each([
  [{}, 'Distribution configuration is required'],
  [configOf({ CallerReference: '' }), 'CallerReference is required'],
  [configOf({ Origins: list() }), 'At least one origin is required'],
  [configOf({ Origins: { Quantity: 2, Items: [origin] } }), 'Origins quantity must match its item count'],
  [configOf({ Origins: list(origin, origin) }), 'Every origin must have a unique ID'],
  [
    configOf({ Origins: list({ ...origin, DomainName: `https://${host}` }) }),
    'Origin photos must use a valid hostname without a URL scheme or path',
  ],
  [
    configOf({
      Origins: list({
        Id: 'photos',
        DomainName: 'example.com',
        CustomOriginConfig: { HTTPPort: 80, HTTPSPort: 443, OriginProtocolPolicy: 'http-only' },
      }),
    }),
    'Origin photos uses insecure HTTP. Choose HTTPS only or match viewer.',
  ],
  [
    configOf({ DefaultCacheBehavior: { ...behavior, TargetOriginId: 'videos' } }),
    'Every cache behavior must target an existing origin',
  ],
  [
    configOf({ CacheBehaviors: list({ ...behavior, PathPattern: '*', ViewerProtocolPolicy: 'allow-all' }) }),
    'Viewer HTTP must redirect to HTTPS or be rejected',
  ],
  [configOf({ Aliases: list('*.exa_mple.com') }), 'Invalid alternate domain name: *.exa_mple.com'],
  [
    configOf({ Aliases: list('www.example.com') }),
    'Alternate domain names require an ACM certificate ARN from us-east-1',
  ],
  [configOf({ ViewerCertificate: {} }), 'A viewer certificate configuration is required'],
])('what cannot work is refused before CloudFront is asked: %#', async (config, error) => {
  expect(await api.createDistribution(config)).toMatchObject({ success: false, error });
  // A matching message alone could also come from the server; an empty record shows that the
  // refusal was made here.
  expect(aws.requests({ service: 'cloudfront' })).toEqual([]);
});

test('a misspelt name is refused, as the client would leave out what it stands for', async () => {
  const { distribution, eTag } = await done(api.createDistribution(configOf()));
  const update = (more: DistributionConfig) =>
    api.updateDistribution({ id: distribution.Id, eTag, config: configOf(more) });
  // The message quotes the path from the root of the configuration, with list positions in it: the
  // first origin's member is `Origins.Items.0.OriginShields`.
  const refusal = (name: string) => ({ success: false, error: expect.stringContaining(`“${name}”`) });
  expect(await update({ WebAclId: 'firewall' })).toMatchObject(refusal('WebAclId'));
  expect(await update({ Origins: list({ ...origin, OriginShields: {} }) })).toMatchObject(
    refusal('Origins.Items.0.OriginShields'),
  );
  // A known name is refused as well when its value is null.
  expect(await update({ Aliases: null })).toMatchObject(refusal('Aliases'));
  // The ETag is still that of the creation, so none of the three updates changed the distribution.
  expect(await api.getDistribution(distribution.Id)).toMatchObject({ eTag });
});

test('a change whose answer got lost is found, and not made twice', async () => {
  // The server carries out the request, but its reply is cut before the first byte. This happens
  // once, so the lookup that follows gets its answer. Each fault is set just before the call it is
  // meant for.
  const lose = (method: string, path: RegExp) =>
    aws.fault({ service: 'cloudfront', method, path }, { cutReplyAfter: 0, times: 1 });
  lose('POST', /origin-access-control$/);
  const control = await done(api.createOriginAccessControl({ name: 'photos' }));
  lose('POST', /distribution$/);
  const made = await done(api.createDistribution(configOf()));
  const { Id } = made.distribution;
  // `toMatchObject` also compares the length of arrays, so a second distribution would fail this.
  expect(await api.listDistributions()).toMatchObject({ distributions: [{ Id }] });

  const config = { ...made.distribution.DistributionConfig, Enabled: false };
  lose('PUT', /config$/);
  // The reply comes from the lookup here, and has to hold the new ETag, as the deletion below
  // depends on it.
  const off = await done(api.updateDistribution({ id: Id, config, eTag: made.eTag }));
  expect(off.distribution.DistributionConfig).toEqual(config);
  lose('DELETE', /distribution/);
  await done(api.deleteDistribution({ id: Id, eTag: off.eTag }));
  lose('DELETE', /origin-access-control/);
  await done(api.deleteOriginAccessControl({ id: control.id }));
  expect(await api.listOriginAccessControls()).toEqual({ success: true, originAccessControls: [] });
});

test('invalidations name their paths from the root, and stand in the history with the newest first', async () => {
  const { Id: distributionId } = (await done(api.createDistribution(configOf()))).distribution;
  const invalidate = (...paths: string[]) => api.createInvalidation({ distributionId, paths });
  const first = await done(invalidate('/*'));
  // A path without a leading slash is accepted and gets one.
  const second = await done(invalidate('index.html', '/a b.html'));
  // Compared whole, so a listed invalidation has to have the same shape as the one that its
  // creation returned.
  expect(await api.listInvalidations({ distributionId })).toEqual({
    success: true,
    invalidations: [second.invalidation, first.invalidation],
  });
  const { invalidation } = first;
  expect(await api.getInvalidation({ distributionId, invalidationId: invalidation.Id })).toEqual({
    success: true,
    invalidation,
  });
  expect(await invalidate()).toMatchObject({ error: 'At least one invalidation path is required' });
  // One more than the limit of 3000. Equal paths are not merged, so they all count.
  expect(await invalidate(...Array(3001).fill('/a'))).toMatchObject({
    error: expect.stringContaining('Too many paths (3001)'),
  });
  // An ID has 4 to 32 letters or digits, so dots and slashes are refused.
  expect(await api.listInvalidations({ distributionId: '../x' })).toMatchObject({
    error: 'A valid distribution ID is required',
  });
});

test('an origin access control goes only once no distribution needs it', async () => {
  // The name is trimmed before it is sent, and the default description is made from the trimmed
  // name.
  const { originAccessControl, id } = await done(api.createOriginAccessControl({ name: ' photos ' }));
  expect(originAccessControl).toEqual({
    Id: id,
    Name: 'photos',
    Description: 'Created by Corvane for photos',
    SigningProtocol: 'sigv4',
    SigningBehavior: 'always',
    OriginAccessControlOriginType: 's3',
  });
  // The code stays the one from AWS, and its message follows the advice after "AWS: ".
  expect(await api.createOriginAccessControl({ name: 'photos' })).toMatchObject({
    code: 'OriginAccessControlAlreadyExists',
    error: expect.stringMatching(/^An OAC with this name already exists\. .* AWS: /),
  });
  // The reference from this origin is what keeps the control from being deleted.
  await done(api.createDistribution(configOf({ Origins: list({ ...origin, OriginAccessControlId: id }) })));
  expect(await api.deleteOriginAccessControl({ id })).toMatchObject({ code: 'OriginAccessControlInUse' });
  expect(await api.listOriginAccessControls()).toEqual({
    success: true,
    originAccessControls: [originAccessControl],
  });
});

test('nothing goes to AWS with the keys of a compatible server', async () => {
  // Signs the same session in again, now with an endpoint, which is what `cloudFrontAsker` refuses
  // to work with.
  session.signIn(aws.credentials, aws.endpoint);
  const replies = await Promise.all([
    api.listDistributions(),
    api.createDistribution(configOf()),
    api.createOriginAccessControl({ name: 'photos' }),
  ]);
  for (const reply of replies) expect(reply).toMatchObject({ success: false, code: 'UNSUPPORTED_ENDPOINT' });
  expect(aws.requests({ service: 'cloudfront' })).toEqual([]);
});
