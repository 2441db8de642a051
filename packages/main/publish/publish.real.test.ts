/*
 * Drives the publishing requests as the window would, against a test AWS with a real bucket
 * listing and a distribution in front of it. Before each test a session is made, a distribution is
 * created and an environment is saved for it; the tests then build a local folder, preview,
 * deploy, and look at the bucket or at what an edge cache serves. The three shared variables are
 * set anew each time, so no test may rely on the ids of another.
 */
import { CloudFront } from '@aws-sdk/client-cloudfront';
import {
  GetObjectCommand,
  HeadObjectCommand,
  ListObjectsV2Command,
  PutObjectCommand,
} from '@aws-sdk/client-s3';
import { afterAll, afterEach, beforeEach, expect, test } from 'vitest';
import { startAwsForTests } from '../../../test/support/awsForTests.ts';
import { EdgeCache, visitAgainAndAgain } from '../../../test/support/edgeCache.ts';
import { endThreads } from '../testing/testThreads.ts';
import { TestPublish } from './testPublish.ts';

const Bucket = 'site';
const aws = await startAwsForTests({ bucket: { Bucket } });
const s3 = aws.client();
const cloudFront = new CloudFront({
  endpoint: aws.endpoint,
  region: 'us-east-1',
  credentials: aws.credentials,
});
afterAll(endThreads);

let session: TestPublish;
let environmentId: string;
let distributionId: string;

beforeEach(async () => {
  session = new TestPublish(aws.credentials);
  session.build({ 'index.html': '' });
  // Bucket and prefix are not sent with the environment. They are read from this origin: the
  // domain name gives "site", and "/www" becomes the prefix "www/", as the check after saving
  // shows.
  const Items = [{ Id: 'files', DomainName: 'site.s3.us-east-1.amazonaws.com', OriginPath: '/www' }];
  const made = await session.api.createDistribution({
    CallerReference: 'first',
    Comment: '',
    Enabled: true,
    Origins: {
      Quantity: 1,
      Items: Items.map((origin) => ({ ...origin, S3OriginConfig: { OriginAccessIdentity: '' } })),
    },
    DefaultCacheBehavior: {
      TargetOriginId: 'files',
      ViewerProtocolPolicy: 'redirect-to-https',
      CachePolicyId: '658327ea-f89d-4fab-a63d-7e88639e58f6',
    },
    ViewerCertificate: { CloudFrontDefaultCertificate: true },
  });
  if (!made.success) throw new Error(made.error);
  distributionId = made.distribution.Id;
  const environment = {
    name: 'Production',
    folder: session.folder,
    distributionId,
    startPage: '',
    followsSyncs: true,
  };
  const saved = await session.api.zavuPublishSaveEnvironment({ environment });
  if (!saved.success) throw new Error(saved.error);
  expect(saved.environments).toMatchObject([{ bucket: Bucket, prefix: 'www/', startPage: 'index.html' }]);
  environmentId = saved.environments[0]!.id;
});
afterEach(() => session[Symbol.dispose]());

async function preview() {
  const plan = await session.api.zavuPublishPlan({ environmentId });
  if (!plan.success) throw new Error(plan.error);
  return plan;
}
/**
 * Previews first because a plan can be run once, so each deploy needs a `planId` of its own.
 */
async function deploy() {
  const { planId } = await preview();
  return await session.api.zavuPublishDeploy({ planId, confirm: true });
}
const put = (Key: string, Body: string) => s3.send(new PutObjectCommand({ Bucket, Key, Body }));
/**
 * S3 leaves `Contents` out when the bucket is empty, hence the fallback to an empty list.
 */
const keys = async () =>
  (await s3.send(new ListObjectsV2Command({ Bucket }))).Contents?.map(({ Key }) => Key) ?? [];

const openEdge = () => new EdgeCache({ cloudFront, s3, bucket: Bucket, folder: 'www', distributionId });

/**
 * A page that names its style. With `text` its content changes while the link stays the same.
 */
const page = (style: string, text = '') => `<link href="/${style}">${text}`;

test('a site is replaced without a page that lacks its style, and nothing old is served afterwards', async () => {
  // Neither object came from a deploy. The first lies within the site and is the one counted as
  // foreign; the second lies outside "www/" and is not counted.
  await put('www/guest.txt', 'mine');
  await put('other/file', 'mine');
  session.build({
    'index.html': page('1.css'),
    'a b/index.html': 'old',
    '1.css': 'one',
    '.env': 'secret',
    '.git/config': '',
    '.well-known/security.txt': 'here',
  });
  expect(await preview()).toMatchObject({
    changes: [
      { path: '.well-known/security.txt', kind: 'new', size: 4 },
      { path: '1.css' },
      { path: 'a b/index.html' },
      { path: 'index.html' },
    ],
    hidden: ['.env', '.git'],
    foreign: 1,
    paths: [],
  });
  expect(await deploy()).toEqual({ success: true, uploaded: 4, deleted: 0, paths: [] });
  expect(await s3.send(new HeadObjectCommand({ Bucket, Key: 'www/1.css' }))).toMatchObject({
    ContentType: 'text/css',
  });
  const edge = openEdge();
  // Fills the cache with the first version, so that there are old copies which the second deploy
  // has to get rid of.
  for (const path of ['/', '/index.html', '/a%20b/index.html']) await edge.get(path);

  session.build({ 'index.html': page('2.css'), 'a b/index.html': 'new', '2.css': 'two' });
  // The visits start before the deploy and end after it, so they overlap with its uploads and
  // deletions.
  const endVisits = visitAgainAndAgain(edge);
  const outcome = await deploy();
  await endVisits();
  // Uploaded are both pages and 2.css; deleted are 1.css and security.txt, which the second build
  // lacks. 2.css is new and therefore has no path here, while a page appears under each address
  // that visitors may use for it.
  expect(outcome).toEqual({
    success: true,
    uploaded: 3,
    deleted: 2,
    paths: ['/', '/.well-known/security.txt', '/1.css', '/a%20b/', '/a%20b/index.html', '/index.html'],
  });
  expect([await edge.get('/'), await edge.get('/1.css'), await edge.get('/a%20b/index.html')]).toEqual([
    page('2.css'),
    undefined,
    'new',
  ]);
  expect(await keys()).toEqual([
    'other/file',
    'www/2.css',
    'www/a b/index.html',
    'www/guest.txt',
    'www/index.html',
  ]);
  expect(await preview()).toMatchObject({ changes: [], unchanged: 3, paths: [] });
});

test('after a failure no page follows, and the next deploy completes the site, caches included', async () => {
  session.build({ 'index.html': page('1.css'), '1.css': 'one' });
  await deploy();
  session.build({ 'index.html': page('1.css', 'new'), '1.css': 'new' });
  // Only the style fails, yet the page must stay as it was: this shows that a page is not uploaded
  // once a file it may need has failed.
  const mend = aws.fault({ operation: 'PutObject', key: /css$/ }, { status: 403, code: 'AccessDenied' });
  expect(await deploy()).toMatchObject({ success: false, error: expect.stringMatching(/^1\.css: /) });
  const found = await s3.send(new GetObjectCommand({ Bucket, Key: 'www/index.html' }));
  expect(await found.Body!.transformToString()).toBe(page('1.css'));
  mend();

  // As after a kill: all is there, but CloudFront was not told.
  aws.fault(
    { service: 'cloudfront', path: /invalidation$/ },
    { status: 403, code: 'AccessDenied', times: 1 },
  );
  // This time the files arrive and the invalidation alone fails. It fails once, so that the last
  // deploy of this test gets through.
  expect(await deploy()).toMatchObject({ success: false });
  const paths = ['/', '/1.css', '/index.html'];
  // The folder and the bucket now agree, so these paths can only come from what was remembered as
  // stale. The next deploy uploads nothing and still tells CloudFront of them.
  expect(await preview()).toMatchObject({ changes: [], paths });
  expect(await deploy()).toMatchObject({ success: true, uploaded: 0, paths });
});

test('what others have changed since stays, also when its file is gone from the folder', async () => {
  session.build({ 'index.html': '1', 'notes.txt': '1', 'gone.txt': '1' });
  await deploy();
  // This gives the object another ETag than the one the deploy noted. That is why notes.txt counts
  // as foreign below, while the untouched gone.txt is deleted.
  await put('www/notes.txt', 'edited by a colleague');
  session.build({ 'index.html': '1' });
  expect(await preview()).toMatchObject({ changes: [{ path: 'gone.txt', kind: 'gone' }], foreign: 1 });
  expect(await deploy()).toMatchObject({ success: true, deleted: 1 });
  expect(await keys()).toEqual(['www/index.html', 'www/notes.txt']);
});

test('a large file is only sent when its content changes', async () => {
  const film = 'x'.repeat(6 * 1024 ** 2);
  session.build({ 'index.html': '1', 'film.mp4': film });
  await deploy();
  session.build({ 'index.html': '1', 'film.mp4': film });
  expect(await preview()).toMatchObject({ changes: [], unchanged: 2 });
  // `replace` with a string changes the first match alone, so the film keeps its size and differs
  // in one character. A comparison by size would miss it.
  session.build({ 'index.html': '1', 'film.mp4': film.replace('x', 'y') });
  expect(await preview()).toMatchObject({ changes: [{ path: 'film.mp4', kind: 'changed' }] });
});

test('a folder without its start page is refused, as is a preview that was run or is not confirmed', async () => {
  // A build replaces the whole folder, so the start page made before the test is gone.
  session.build({ 'other.html': '' });
  expect(await session.api.zavuPublishPlan({ environmentId })).toMatchObject({ code: 'NoStartPage' });
  session.build({ 'index.html': '1' });
  const { planId } = await preview();
  // Refusing an unconfirmed deploy does not use up the plan: the same id works in the next call
  // and is expired only in the one after.
  expect(await session.api.zavuPublishDeploy({ planId, confirm: false })).toMatchObject({ success: false });
  expect(await keys()).toEqual([]);
  expect(await session.api.zavuPublishDeploy({ planId, confirm: true })).toMatchObject({ success: true });
  expect(await session.api.zavuPublishDeploy({ planId, confirm: true })).toMatchObject({
    code: 'PlanExpired',
  });
});

test('nothing is deployed into a folder that has begun to move since the preview', async () => {
  const { planId } = await preview();
  const place = (prefix: string) => ({ endpoint: 'aws', bucketName: Bucket, prefix });
  const move = { from: place('www/'), to: place('old/'), isMove: true, state: 'running' as const };
  // Registered after the preview, so that planning succeeds and the deploy itself has to notice
  // the move. The move starts at "www/", the very place the deploy writes to.
  session.work.register({ name: 'moves', listJobPlaces: () => [{ jobId: '1', remedy: '', ...move }] });
  expect(await session.api.zavuPublishDeploy({ planId, confirm: true })).toMatchObject({
    code: 'UnfinishedMove',
  });
  expect(await keys()).toEqual([]);
});

test('an environment belongs to its account', async () => {
  // The plan is made while the first account is signed in and then tried by the second.
  const { planId } = await preview();
  session.accountName = 'other';
  session.signIn({ ...aws.credentials, accessKeyId: 'AKIAOTHER' });
  expect(await session.api.zavuPublishListEnvironments()).toEqual({ success: true, environments: [] });
  expect(await session.api.zavuPublishPlan({ environmentId })).toMatchObject({ code: 'NotFound' });
  expect(await session.api.zavuPublishDeploy({ planId, confirm: true })).toMatchObject({
    code: 'ConnectionChanged',
  });
});

test('what a folder sync changes in a site is fetched anew, and the window hears of it', async () => {
  const edge = openEdge();
  await put('www/docs/index.html', 'old');
  await edge.get('/docs/index.html');
  // The edge still holds "old" from the visit before, and would go on serving it unless the path
  // is invalidated.
  await put('www/docs/index.html', 'new');
  const change = (bucketName: string) => ({
    profileId: 'p',
    bucketName,
    changedKeys: ['www/docs/index.html', 'www/docs/', 'elsewhere'],
  });
  // The change in another bucket must cause no event. Of the keys in the second, the folder marker
  // and the one outside "www/" add no path, and the index page adds two.
  session.syncedChanges.emit('changed', change('other'));
  session.syncedChanges.emit('changed', change(Bucket));
  const paths = ['/docs/', '/docs/index.html'];
  const outcome = { profileId: 'p', bucket: Bucket, distributionId, paths, success: true };
  // `emit` returns nothing to wait for, so the event is polled for. Comparing the whole list also
  // proves that there was just one.
  await expect
    .poll(() => session.events)
    .toEqual([['zavu:publish:syncInvalidation', expect.objectContaining(outcome)]]);
  expect(await edge.get('/docs/index.html')).toBe('new');
});

test('where copies differ by query string, CloudFront drops all of them', async () => {
  const { CachePolicy } = await cloudFront.createCachePolicy({
    CachePolicyConfig: {
      Name: 'queries',
      MinTTL: 0,
      ParametersInCacheKeyAndForwardedToOrigin: {
        EnableAcceptEncodingGzip: true,
        HeadersConfig: { HeaderBehavior: 'none' },
        CookiesConfig: { CookieBehavior: 'none' },
        QueryStringsConfig: { QueryStringBehavior: 'all' },
      },
    },
  });
  session.build({ 'index.html': '1' });
  await deploy();
  const found = await session.api.getDistribution(distributionId);
  if (!found.success) throw new Error(found.error);
  const config = found.distribution.DistributionConfig;
  // Keeps the rest of the behavior and swaps the cache policy alone, for one that stores a copy
  // per query string.
  const DefaultCacheBehavior = { ...(config.DefaultCacheBehavior as object), CachePolicyId: CachePolicy!.Id };
  const changed = { id: distributionId, eTag: found.eTag, config: { ...config, DefaultCacheBehavior } };
  expect(await session.api.updateDistribution(changed)).toMatchObject({ success: true });
  session.build({ 'index.html': '2' });
  // The environment was not saved again: each preview reads the distribution anew and so sees the
  // other policy. Without it the paths would be "/" and "/index.html".
  expect(await preview()).toMatchObject({ paths: ['/*'] });
});
