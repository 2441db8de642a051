/*
 * Drives the site doctor against a test AWS, through the same bridge requests that a window would
 * use. A sound site is built, one fault is planted in its distribution, bucket policy or public
 * access block, and the doctor is then asked to diagnose, to fix and to diagnose again. The bucket
 * is shared by the tests, so its block and policy are put back before each one, while the session
 * is new every time. A fix is applied with the eTag and fingerprint of the diagnosis it came from,
 * which lets tests hand in an outdated one on purpose.
 */
import { CloudFront, type DistributionConfig as Config } from '@aws-sdk/client-cloudfront';
import {
  GetBucketPolicyCommand,
  GetPublicAccessBlockCommand,
  PutBucketPolicyCommand,
  PutPublicAccessBlockCommand,
} from '@aws-sdk/client-s3';
import { distributionRequests } from '@corvane/bridge/delivery/distributions.ts';
import { readerPolicy } from '@corvane/bridge/delivery/readerPolicy.ts';
import {
  type SiteDiagnosis,
  type SiteFixProgress,
  siteDoctorRequests,
} from '@corvane/bridge/delivery/siteDoctor.ts';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { allBlocked } from '../../../../test/support/privateBucket.ts';
import { clientOf } from '../../testing/testClient.ts';
import { TestSession } from '../../testing/testSession.ts';
import { registerCloudFront } from '../registerCloudFront.ts';

class TestDoctor extends TestSession {
  /**
   * Field initializers run as soon as super() returns, so this client is made before the
   * constructor registers the CloudFront handlers on the same registry.
   */
  readonly api = clientOf(this.registry, { ...distributionRequests, ...siteDoctorRequests });

  constructor(...signIn: ConstructorParameters<typeof TestSession>) {
    super(...signIn);
    registerCloudFront(this.registry, this);
  }
}

const Bucket = 'site';
/**
 * Started once for the whole file, so what a test leaves in the bucket is there for the next one
 * unless beforeEach overwrites it.
 */
const aws = await startAwsForTests({
  bucket: { Bucket, CreateBucketConfiguration: { LocationConstraint: 'eu-west-1' } },
});
const s3 = aws.client({ region: 'eu-west-1' });
/**
 * The call replaces the whole block, so members left out count as off: block({ BlockPublicAcls:
 * true }) leaves the other three protections open, which is the fault that close:site mends.
 */
const block = (PublicAccessBlockConfiguration: object = allBlocked) =>
  s3.send(new PutPublicAccessBlockCommand({ Bucket, PublicAccessBlockConfiguration }));
/**
 * S3 keeps one policy per bucket and replaces it as a whole, so a statement that is to survive has
 * to be passed again.
 */
const setPolicy = (...Statement: object[]) =>
  s3.send(
    new PutBucketPolicyCommand({ Bucket, Policy: JSON.stringify({ Version: '2012-10-17', Statement }) }),
  );
const statements = async () =>
  JSON.parse((await s3.send(new GetBucketPolicyCommand({ Bucket }))).Policy!).Statement;
/**
 * Stands for a grant that has nothing to do with CloudFront. Fixes to the policy must keep it as
 * it is, and in first place.
 */
const partner = {
  Sid: 'Partner',
  Effect: 'Allow',
  Principal: { AWS: 'arn:aws:iam::222222222222:root' },
  Action: 's3:ListBucket',
  Resource: `arn:aws:s3:::${Bucket}`,
};

let session: TestDoctor;
let api: TestDoctor['api'];
beforeEach(async () => {
  session = new TestDoctor(aws.credentials);
  api = session.api;
  await block();
  await setPolicy(partner);
});
afterEach(() => session[Symbol.dispose]());

/**
 * Narrows a reply to its successful form. A refusal becomes an error with the whole reply in its
 * message, so a failed preparation shows its cause.
 */
async function done<Reply extends { success: boolean }>(asked: Promise<Reply>) {
  const reply = await asked;
  if (!reply.success) throw new Error(JSON.stringify(reply));
  return reply as Extract<Reply, { success: true }>;
}

/**
 * CloudFront wants the count beside the items; deriving it keeps the two in step. list() gives {
 * Quantity: 0, Items: [] }.
 */
const list = (...Items: unknown[]) => ({ Quantity: Items.length, Items });
const host = 'site.s3.eu-west-1.amazonaws.com';
/**
 * Covers 403, not 404: the use-error-page case below moves this entry to 404 and expects a
 * warning.
 */
const error403 = { ErrorCode: 403, ResponsePagePath: '/error.html', ResponseCode: '404' };

/** A site with nothing wrong about it. */
async function createSite(): Promise<string> {
  // The control has to exist before the distribution, whose origin carries its id.
  const { id: OriginAccessControlId } = await done(api.createOriginAccessControl({ name: 'shared' }));
  const { distribution } = await done(
    api.createDistribution({
      CallerReference: 'first',
      Comment: '',
      Enabled: true,
      DefaultRootObject: 'index.html',
      Origins: list({
        Id: 'files',
        DomainName: host,
        S3OriginConfig: { OriginAccessIdentity: '' },
        OriginAccessControlId,
      }),
      DefaultCacheBehavior: {
        TargetOriginId: 'files',
        ViewerProtocolPolicy: 'redirect-to-https',
        CachePolicyId: '658327ea-f89d-4fab-a63d-7e88639e58f6',
        Compress: true,
      },
      CustomErrorResponses: list(error403),
      ViewerCertificate: { CloudFrontDefaultCertificate: true },
    }),
  );
  // Only now can the reader policy be written, since it names the ARN that the distribution got on
  // creation. The partner's statement goes in again because this replaces the policy.
  await setPolicy(partner, ...readerPolicy(Bucket, distribution.ARN).Statement);
  return distribution.Id;
}

/** Without the members that are to go. */
const withoutGaps = (config: object) => JSON.parse(JSON.stringify(config));

/**
 * Reads the configuration afresh and sends it back altered with the eTag just read, so the update
 * is not refused as outdated. Members set to undefined vanish on the way through JSON, which is
 * how one case removes S3OriginConfig.
 */
async function change(id: string, alter: (config: Config) => object): Promise<void> {
  const { distribution, eTag } = await done(api.getDistribution(id));
  await done(
    api.updateDistribution({
      id,
      config: withoutGaps(alter(distribution.DistributionConfig as object as Config)),
      eTag,
    }),
  );
}

const diagnose = (distributionId: string) => done(api.cloudFrontDoctorDiagnose({ distributionId }));
/**
 * Takes eTag and fingerprint from the diagnosis passed in, not from a new one, so an old diagnosis
 * leads to a refusal. The raw reply is returned, as some tests expect a failure. If the diagnosis
 * offers no fix with this id, the destructuring throws.
 */
const apply = ({ distributionId, eTag, fixes }: SiteDiagnosis, id: string) => {
  const { fingerprint } = fixes.find((fix) => fix.id === id)!;
  return api.cloudFrontDoctorApplyFix({ distributionId, fixId: id, eTag, fingerprint, confirm: true });
};
/**
 * Leaves out findings of severity info, since even the sound site has one about folder pages.
 */
const faultsOf = ({ findings }: SiteDiagnosis) =>
  findings.filter(({ severity }) => /error|warning/.test(severity)).map(({ title }) => title);

/**
 * Builds on the first origin alone, which is enough as createSite makes just one. Members in more
 * win over those it had.
 */
const changeOrigin = (more: object) => (config: Config) => ({
  ...config,
  Origins: list({ ...config.Origins!.Items![0], ...more }),
});
const changeBehavior = (more: object) => (config: Config) => ({
  ...config,
  DefaultCacheBehavior: { ...config.DefaultCacheBehavior, ...more },
});

// Each row holds the fix expected, the severity of its finding and the way to plant the fault. Two
// fixes appear twice because different faults lead to them: a missing control or a website
// address, and an empty root object or one with a leading slash. The row for show-folder-pages
// plants nothing, as the sound site already has that finding.
test.each<[string, string, (id: string) => Promise<unknown>]>([
  ['sign-requests:files', 'error', (id) => change(id, changeOrigin({ OriginAccessControlId: '' }))],
  [
    'sign-requests:files',
    'error',
    (id) =>
      change(
        id,
        changeOrigin({
          DomainName: 'site.s3-website-eu-west-1.amazonaws.com',
          OriginAccessControlId: '',
          S3OriginConfig: undefined,
          CustomOriginConfig: { HTTPPort: 80, HTTPSPort: 443, OriginProtocolPolicy: 'http-only' },
        }),
      ),
  ],
  [
    'use-regional-address:files',
    'warning',
    (id) => change(id, changeOrigin({ DomainName: 'site.s3.amazonaws.com' })),
  ],
  ['let-in:files', 'error', () => setPolicy(partner)],
  ['close:site', 'warning', () => block({ BlockPublicAcls: true })],
  ['set-root-object', 'error', (id) => change(id, (config) => ({ ...config, DefaultRootObject: '' }))],
  [
    'set-root-object',
    'error',
    (id) => change(id, (config) => ({ ...config, DefaultRootObject: '/index.html' })),
  ],
  [
    'use-error-page',
    'warning',
    (id) =>
      change(id, (config) => ({ ...config, CustomErrorResponses: list({ ...error403, ErrorCode: 404 }) })),
  ],
  [
    'route-single-page-app',
    'info',
    (id) => change(id, (config) => ({ ...config, CustomErrorResponses: list() })),
  ],
  ['show-folder-pages', 'info', async () => {}],
  ['redirect-to-https', 'warning', (id) => change(id, changeBehavior({ ViewerProtocolPolicy: 'allow-all' }))],
  ['compress', 'info', (id) => change(id, changeBehavior({ Compress: false }))],
])('finds and mends what “%s” is for, and opens nothing to the public', async (fixId, severity, plant) => {
  const id = await createSite();
  // Proves that the site starts without faults, so what is found later comes from the planted
  // change.
  expect(faultsOf(await diagnose(id))).toEqual([]);
  await plant(id);
  const found = await diagnose(id);
  expect(found.findings.find((finding) => finding.fixId === fixId)).toMatchObject({ severity });

  expect(await apply(found, fixId)).toMatchObject({ success: true, fixId });
  const after = await diagnose(id);
  expect(faultsOf(after)).toEqual([]);
  expect(after.fixes.map((fix) => fix.id)).not.toContain(fixId);
  // Holds for every row, close:site included: whatever was mended, the bucket ends with all public
  // access blocked.
  expect(await s3.send(new GetPublicAccessBlockCommand({ Bucket }))).toMatchObject({
    PublicAccessBlockConfiguration: allBlocked,
  });
  // The partner's statement must be unchanged and be followed by exactly one other, for
  // CloudFront. Arrays must match in length here, so a duplicate or an additional public statement
  // would fail the test.
  const [first, ...others] = await statements();
  expect(first).toEqual(partner);
  expect(others).toMatchObject([{ Principal: { Service: 'cloudfront.amazonaws.com' } }]);
});

test('a bucket is only closed once CloudFront signs everywhere, and the policy lets it in', async () => {
  const id = await createSite();
  await block({ BlockPublicAcls: true });
  // With the block loosened and signing gone, closing the bucket would be a fix worth offering,
  // but unsigned requests might still depend on it being open.
  await change(id, changeOrigin({ OriginAccessControlId: '' }));
  // Diagnoses anew on each call, so the two expectations see the site before and after the signing
  // fix.
  const fixes = async () => (await diagnose(id)).fixes.map((fix) => fix.id);
  expect(await fixes()).not.toContain('close:site');
  await apply(await diagnose(id), 'sign-requests:files');
  expect(await fixes()).toContain('close:site');
});

test("a function that the site has is not replaced, whatever the others' fixes change", async () => {
  const id = await createSite();
  const FunctionARN = 'arn:aws:cloudfront::123456789012:function/password';
  // Talks to the test endpoint directly to plant the function. CloudFront is a global service
  // whose requests are signed for us-east-1.
  const cloudFront = new CloudFront({
    endpoint: aws.endpoint,
    region: 'us-east-1',
    credentials: aws.credentials,
  });
  const { ETag } = await cloudFront.createFunction({
    Name: 'password',
    FunctionConfig: { Comment: '', Runtime: 'cloudfront-js-2.0' },
    FunctionCode: new TextEncoder().encode('function handler(event) { return event.request; }'),
  });
  // A function must be published before a distribution can use it, and publishing needs the ETag
  // that creation returned.
  await cloudFront.publishFunction({ Name: 'password', IfMatch: ETag });
  const FunctionAssociations = list({ EventType: 'viewer-request', FunctionARN });
  // Compression is turned off as well, so that there is an unrelated fix to apply while the
  // function is attached.
  await change(id, changeBehavior({ FunctionAssociations, Compress: false }));
  const found = await diagnose(id);
  // The fix for folder pages is missing from the list: it would need the viewer-request place,
  // which takes one function per behavior and is occupied. The finding remains as information and
  // names the function.
  expect(found.fixes.map((fix) => fix.id)).toEqual(['compress']);
  expect(found.findings).toContainEqual(
    expect.objectContaining({ severity: 'info', detail: expect.stringContaining('Unless password leads') }),
  );
  await done(apply(found, 'compress'));
  const { distribution } = await done(api.getDistribution(id));
  // The compress fix sends a whole configuration, so this checks that the association came through
  // it.
  expect(distribution.DistributionConfig).toMatchObject({ DefaultCacheBehavior: { FunctionAssociations } });
});

test('refuses once something is another than in the preview, and changes nothing', async () => {
  const id = await createSite();
  await setPolicy(partner);
  const seen = await diagnose(id);
  const other = { ...partner, Sid: 'Other' };
  // Changes the policy between preview and fix, while the distribution and its eTag stay the same.
  await setPolicy(partner, other);
  const stale = { success: false, code: 'STALE_PREVIEW' };
  expect(await apply(seen, 'let-in:files')).toMatchObject({
    ...stale,
    error: 'The bucket policy or distribution changed after the preview. Run the doctor again.',
  });
  // The statement added in between is still there, and no reader statement was written over it.
  expect(await statements()).toEqual([partner, other]);

  const again = await diagnose(id);
  // This time the distribution moves on instead of the policy, so the refusal has the other
  // message.
  await change(id, changeBehavior({ Compress: false }));
  expect(await apply(again, 'let-in:files')).toMatchObject({
    ...stale,
    error:
      'The distribution changed after the preview. Run the doctor again to review the current configuration.',
  });
  // Missing confirmation is what gets reported, although the fix id and fingerprint are made up
  // too.
  const unconfirmed = { distributionId: id, fixId: 'x', eTag: 'x', fingerprint: 'x', confirm: false };
  expect(await api.cloudFrontDoctorApplyFix(unconfirmed)).toMatchObject({ code: 'CONFIRMATION_REQUIRED' });
});

test('a fix that fails on the way tells what is done, and the next one goes on from there', async () => {
  const id = await createSite();
  await setPolicy(partner);
  await change(id, changeOrigin({ OriginAccessControlId: '' }));
  // Hits the first PUT to CloudFront, which is the distribution update. Creating a control is a
  // POST and the bucket policy goes to S3, so both earlier steps succeed. With times at 1, the
  // second attempt gets through.
  aws.fault({ service: 'cloudfront', method: 'PUT' }, { status: 403, code: 'AccessDenied', times: 1 });
  const failed = await apply(await diagnose(id), 'sign-requests:files');
  expect(failed).toMatchObject({
    success: false,
    failedStep: 'update-distribution',
    completed: ['create-origin-access-control', 'put-bucket-policy'],
    error: expect.stringMatching(
      /^Access denied for update-distribution\. .* Completed before the failure: create-origin-access-control, put-bucket-policy\.$/,
    ),
  });
  // A new diagnosis takes account of the control and policy left by the first attempt, so one step
  // remains.
  expect(await apply(await diagnose(id), 'sign-requests:files')).toMatchObject({
    success: true,
    completed: ['update-distribution'],
  });
  // The attached control is the one made by the failed attempt, which shows that no second one
  // took its place.
  const { distribution } = await done(api.getDistribution(id));
  expect(distribution.DistributionConfig).toMatchObject({
    Origins: { Items: [{ OriginAccessControlId: (failed as SiteFixProgress).createdOacId }] },
  });
});

test('a bucket that cannot be looked at is not taken for one without a policy', async () => {
  const id = await createSite();
  aws.fault({ operation: 'GetBucketPolicy' }, { status: 403, code: 'AccessDenied', times: 1 });
  const { findings, fixes } = await diagnose(id);
  expect(findings[0]).toMatchObject({ severity: 'warning', title: '“site” could not be checked' });
  // With the policy unreadable, let-in:files is not offered, as it could overwrite statements
  // nobody has seen. What remains does not depend on the bucket's settings.
  expect(fixes.map((fix) => fix.id)).toEqual(['show-folder-pages']);
});

test('nothing is asked of AWS with the keys of a compatible server', async () => {
  session.signIn(aws.credentials, aws.endpoint);
  // Preparing the test has already sent requests. Clearing the record here leaves only those that
  // the diagnosis would cause.
  aws.reset();
  expect(await api.cloudFrontDoctorDiagnose({ distributionId: 'E123' })).toMatchObject({
    code: 'UNSUPPORTED_ENDPOINT',
  });
  expect(aws.requests()).toEqual([]);
});

test('a distribution without buckets has nothing to look at', async () => {
  const id = await createSite();
  // The origin keeps its S3OriginConfig, yet is not counted as a bucket once its address is no S3
  // one.
  await change(id, changeOrigin({ DomainName: 'example.com', OriginAccessControlId: '' }));
  expect(await diagnose(id)).toMatchObject({ s3OriginCount: 0, findings: [], fixes: [] });
});
