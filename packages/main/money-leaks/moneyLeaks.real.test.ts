/*
 * Drives the money leaks scan, the export of its report and its lifecycle fixes against an AWS
 * server for tests, which records requests and can be told to fail, wait or disconnect. A test
 * gets its own folder and its own TestMoneyLeaks, while the server and its client are shared by
 * the whole file. The helpers send a valid request by default, so that a test states only what it
 * changes. A fix is previewed before it is applied, because applying needs the fingerprint that
 * the preview returned.
 */
import { readFileSync, statSync } from 'node:fs';
import { join } from 'node:path';
import {
  CreateBucketCommand,
  GetBucketLifecycleConfigurationCommand,
  type LifecycleRule,
  PutBucketLifecycleConfigurationCommand,
} from '@aws-sdk/client-s3';
import type { LifecycleFix } from '@corvane/bridge/bucket-settings/lifecycleFixes.ts';
import type { MoneyLeaksReport } from '@corvane/bridge/money-leaks/report.ts';
import type { MoneyLeaksScanRequest } from '@corvane/bridge/money-leaks/requests.ts';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { startAwsForTests } from '../../../test/support/awsForTests.ts';
import { leaveUpload } from '../../../test/support/leaveUpload.ts';
import { temporaryFolder } from '../../../test/support/temporaryFolder.ts';
import { TestMoneyLeaks } from './testMoneyLeaks.ts';

const aws = await startAwsForTests({ bucket: { Bucket: 'films' } });
const client = aws.client();
let folder: string;
let leaks: TestMoneyLeaks;
beforeEach(() => {
  folder = temporaryFolder();
  leaks = new TestMoneyLeaks(folder, aws.credentials);
});
// Returns the promise, so that vitest waits for the disposal before it goes on.
afterEach(() => leaks[Symbol.asyncDispose]());

async function createBuckets(...names: string[]): Promise<void> {
  for (const Bucket of names) await client.send(new CreateBucketCommand({ Bucket }));
}

/**
 * Throws on a refusal, so tests about a report can use it directly; tests about refusals call the
 * api themselves.
 */
async function scan(request: Partial<MoneyLeaksScanRequest> = {}): Promise<MoneyLeaksReport> {
  const reply = await leaks.api.moneyLeaksScan({ confirm: true, ...request });
  if (!reply.success) throw new Error(reply.error);
  return reply.report;
}

/**
 * Compares name and detail only, whatever else the account check holds.
 */
const check = (name: string, detail: unknown) => expect.objectContaining({ name, detail });

test('reads buckets wherever they are, and sends no request that it does not count', async () => {
  const CreateBucketConfiguration = { LocationConstraint: 'eu-west-1' } as const;
  await client.send(new CreateBucketCommand({ Bucket: 'berlin', CreateBucketConfiguration }));
  // Old enough to be a leak, unlike the upload after it. Both hold 5 bytes, so the summary would
  // say 10 B if the new one were counted.
  await leaveUpload(client, { Bucket: 'berlin', Key: 'a', parts: ['12345'], daysAgo: 8 });
  await leaveUpload(client, { Bucket: 'berlin', Key: 'new', parts: ['12345'] });
  const report = await scan({ buckets: ['berlin', 'elsewhere'] });
  // Arrays in toMatchObject must agree in length, so the bucket that is not owned may appear as an
  // account check but not among the buckets.
  expect(report).toMatchObject({
    scope: 'buckets',
    cancelled: false,
    buckets: [{ name: 'berlin', region: 'eu-west-1', status: 'scanned', notes: [] }],
    accountChecks: [
      check('Bucket elsewhere', expect.stringMatching(/^Not owned/)),
      check('CloudFront', expect.stringMatching(/only counted in an account-wide scan\.$/)),
      check('CloudTrail', '0 trail(s) found across 1 Region(s).'),
      check('Server access log targets', expect.anything()),
    ],
    findings: [{ id: 'incomplete-multipart:berlin', summary: expect.stringMatching(/^5 B of/) }],
  });
  // The server's count and the report's must agree; a request that went past the budget would make
  // them differ.
  expect(report.budget.requestsUsed).toBe(aws.requests().length);
  expect(leaks.progress.map(({ phase }) => phase).join()).toBe(
    'listing,account,buckets,buckets,metrics,analyzing,done',
  );
});

test('an upload that this program still writes is no leak', async () => {
  const uploadId = await leaveUpload(client, { Bucket: 'films', Key: 'a', parts: ['1'], daysAgo: 8 });
  await leaveUpload(client, { Bucket: 'films', Key: 'b', parts: ['1'], daysAgo: 8 });
  // Only the upload of a is registered as work in progress. The one of b is just as old and
  // remains as the single upload in the finding.
  leaks.work.register({ name: 'uploads', listHalfUploads: () => [{ bucket: 'films', key: 'a', uploadId }] });
  const excluded = '1 upload(s) currently being written by Corvane were excluded.';
  expect((await scan()).findings).toMatchObject([
    { evidence: [expect.stringMatching(/^1 upload/), expect.anything(), excluded] },
  ]);
  // A rule knows no such difference.
  expect((await preview()).warnings).toEqual([expect.stringMatching(/^Corvane itself has 1 unfinished/)]);
});

test('with too small a budget it stops there, and says what is missing', async () => {
  await createBuckets('a-1', 'a-2', 'a-3', 'a-4', 'a-5');
  const report = await scan({ requestBudget: 5 });
  // The budget of 5 that was asked for is raised to 10, and the server sees exactly that many
  // requests.
  expect(aws.requests()).toHaveLength(10);
  expect(report).toMatchObject({
    budget: { requestBudget: 10, requestsUsed: 10, exhausted: true },
    accountChecks: expect.arrayContaining([
      check('Request budget', expect.stringMatching(/^Stopped after 10 requests/)),
    ]),
  });
  // A set ignores which bucket got which note and how often. Both kinds have to occur, and no
  // third one may.
  const notes = report.buckets.map((bucket) => `${bucket.status}: ${bucket.notes.at(-1)}`);
  expect(new Set(notes)).toEqual(
    new Set([
      'partial: Request budget reached while this bucket was in progress.',
      'skipped: Skipped: request budget reached.',
    ]),
  );
  // Keys 0 and 1 check the first two buckets only, where an array would have to list all six.
  expect(await scan({ maxBuckets: 1 })).toMatchObject({
    buckets: { 0: { status: 'scanned' }, 1: { notes: ['Skipped: bucket limit of 1 reached.'] } },
  });
});

test('names each right that it lacks', async () => {
  const denied = { status: 403, code: 'AccessDenied' };
  // Three services are denied as a whole, while on S3 one operation is denied and another fails
  // with a code of its own. The notes must keep a missing right apart from other failures.
  for (const service of ['cloudfront', 'cloudtrail', 'monitoring']) aws.fault({ service }, denied);
  aws.fault('GetBucketLifecycleConfiguration', denied);
  aws.fault('ListMultipartUploads', { status: 400, code: 'Odd' });
  expect(await scan()).toMatchObject({
    buckets: [
      {
        status: 'partial',
        notes: [
          's3:GetLifecycleConfiguration was denied (AccessDenied)',
          's3:ListBucketMultipartUploads failed (Odd)',
        ],
      },
    ],
    accountChecks: [
      check(
        'CloudFront',
        expect.stringMatching(/^cloudfront:ListDistributions .* was denied \(AccessDenied\)/),
      ),
      check('CloudTrail', expect.stringMatching(/failed in 1 Region\(s\)\.$/)),
      check('CloudWatch', 'cloudwatch:GetMetricData was denied (AccessDenied)'),
    ],
  });
  // Without the list of buckets an account-wide scan has nothing to work on, so this failure ends
  // it instead of becoming a note.
  aws.fault('ListBuckets', denied);
  const error = 's3:ListAllMyBuckets was denied (AccessDenied)';
  expect(await leaks.api.moneyLeaksScan({ confirm: true })).toMatchObject({ code: 'ScanFailed', error });
});

test('without a connection it ends soon, and says what was not read', async () => {
  // Makes bucket-10 to bucket-29, enough for some to be still waiting when the connection goes.
  await createBuckets(...Array.from({ length: 20 }, (_, id) => `bucket-${id + 10}`));
  let reconnect: Promise<() => Promise<void>> | undefined;
  aws.fault('GetBucketVersioning', {
    times: 1,
    meanwhile() {
      // Cuts the connection in the middle of a request, and keeps the promise because it yields
      // the function that restores it.
      reconnect = aws.disconnect();
    },
  });
  const report = await scan();
  // The inner await gets the function that reconnects, the outer one waits until it has done so.
  await (await reconnect!)();
  // The failed request leaves a note of its own first, so the one about the connection is the
  // last.
  const last = report.buckets.map(({ notes }) => notes.at(-1));
  expect(last).toContain('No connection: the rest of this bucket was not read.');
  expect(last).toContain('Skipped: no connection.');
  expect(report.accountChecks).toContainEqual(check('CloudWatch', expect.stringMatching(/failed/)));
});

test('a stop ends it at once with what it has found', async () => {
  await createBuckets('a-1', 'a-2', 'a-3', 'a-4', 'a-5');
  // Never settles, so the scan below can only end if the stop does not wait for the requests that
  // are still open.
  const never = new Promise(() => {});
  aws.fault('GetBucketLogging', { delay: never });
  // With no scan under way, a stop succeeds and says that none was running.
  expect(await leaks.api.moneyLeaksHaltScan()).toEqual({ success: true, running: false });
  const scanning = scan();
  // Waits until four buckets are held at this request. That fixes the numbers checked below: 4 of
  // the 6 buckets in progress, 2 not begun.
  await expect.poll(() => aws.requests('GetBucketLogging')).toHaveLength(4);
  expect(await leaks.api.moneyLeaksScan({ confirm: true })).toMatchObject({ code: 'ScanInProgress' });
  const halted = await leaks.api.moneyLeaksHaltScan();
  const report = await scanning;
  expect(halted).toEqual({ success: true, running: true, scanId: report.scanId });
  expect(report.cancelled).toBe(true);
  // Sorted, the four notes that start with Scan come before the two that start with Skipped,
  // whichever buckets they belong to.
  expect(report.buckets.map(({ notes }) => notes[0]).sort()).toEqual([
    ...Array(4).fill('Scan cancelled while this bucket was in progress.'),
    ...Array(2).fill('Skipped: scan cancelled.'),
  ]);
});

test('a report belongs to the sign-in that made it', async () => {
  const bob = { ...aws.credentials, accessKeyId: 'AKIABOB' };
  const failed = { success: false, code: 'ScanFailed' };
  // Somebody else signs in while the scan is reading. It must fail, and no request may go out with
  // the new keys.
  aws.fault('GetBucketLogging', { times: 1, meanwhile: () => leaks.signIn(bob) });
  expect(await leaks.api.moneyLeaksScan({ confirm: true })).toMatchObject(failed);
  expect(aws.requests().filter(({ accessKeyId }) => accessKeyId === 'AKIABOB')).toEqual([]);

  leaks.signIn(aws.credentials);
  const noReport = { code: 'NoReport' };
  leaks.savePath = join(folder, 'report.csv');
  const save = (scanId?: string) =>
    leaks.api.moneyLeaksExportReport({ format: 'csv', ...(scanId && { scanId }) });
  // The failed scan has left no report, not even for the user who started it and is now back.
  expect(await save()).toMatchObject(noReport);
  const { scanId } = await scan();
  // An unknown scan ID must not be answered with the latest report instead.
  expect(await save('another')).toMatchObject(noReport);
  expect(await save(scanId)).toMatchObject({ success: true, filePath: leaks.savePath });
  // The saved file starts with a byte order mark, which buildMoneyLeaksCsv does not put there
  // itself.
  expect(readFileSync(leaks.savePath, 'utf8')).toMatch(/^\uFEFF"finding_id"/);
  // The mask drops the bits for the file type; what is left lets only the owner read and write.
  expect(statSync(leaks.savePath).mode & 0o777).toBe(0o600);
  // With no path chosen the reply is a cancellation and carries no error code.
  leaks.savePath = undefined;
  expect(await save()).toEqual({ success: false, canceled: true });
  // The same keys sign in again, yet the report is gone: it belongs to the sign-in and not to the
  // keys.
  leaks.signOut();
  leaks.signIn(aws.credentials);
  expect(await save()).toMatchObject(noReport);
});

// One bad name refuses the whole list, as Films does with its capital letter, and 1001 names are
// too many even when they are all the same.
test.each<[string, string, object]>([
  ['a confirmation', 'CONFIRMATION_REQUIRED', { confirm: 'yes' }],
  ['sound names', 'InvalidParameter', { buckets: ['films', 'Films'] }],
  ['fewer names', 'InvalidParameter', { buckets: Array(1001).fill('films') }],
])('does not scan without %s', async (_name, code, request) => {
  expect(await leaks.api.moneyLeaksScan({ confirm: true, ...request })).toMatchObject({ code });
  // The refusal has to come before any request is sent.
  expect(aws.requests()).toEqual([]);
});

test('scans nothing for nobody, nor on a server of the user’s own', async () => {
  leaks.signIn(aws.credentials, aws.endpoint);
  expect(await leaks.api.moneyLeaksScan({ confirm: true })).toMatchObject({ code: 'UnsupportedEndpoint' });
  leaks.signOut();
  expect(await leaks.api.moneyLeaksScan({ confirm: true })).toMatchObject({ code: 'NotLoggedIn' });
  expect(aws.requests()).toEqual([]);
});

/**
 * Has its prefix directly in the rule, the deprecated form. Once a fix is applied, the test below
 * reads it back inside a Filter.
 */
const own: LifecycleRule = { ID: 'own', Status: 'Enabled', Prefix: 'drafts/', Expiration: { Days: 5 } };
const abort: LifecycleFix = { kind: 'abort-mpu', days: 7 };
const target = (fix: LifecycleFix = abort) => ({ bucketName: 'films', region: 'us-east-1', fix });

/**
 * Replaces all rules of the bucket. The object size setting differs from the S3 default, so a fix
 * that lost it would be noticed.
 */
const putRules = (...Rules: LifecycleRule[]) =>
  client.send(
    new PutBucketLifecycleConfigurationCommand({
      Bucket: 'films',
      TransitionDefaultMinimumObjectSize: 'varies_by_storage_class',
      LifecycleConfiguration: { Rules },
    }),
  );
const readRules = () => client.send(new GetBucketLifecycleConfigurationCommand({ Bucket: 'films' }));

/**
 * A preview also leaves a record that its fingerprint was shown, without which applying is
 * refused.
 */
async function preview(fix: LifecycleFix = abort) {
  const reply = await leaks.api.moneyLeaksPreviewFix(target(fix));
  if (!reply.success) throw new Error(reply.error);
  return reply.preview;
}

/**
 * The extra fields are spread last, so a test can spoil any of the others, the confirmation
 * included.
 */
const apply = (expectedFingerprint: string, more: object = {}, fix: LifecycleFix = abort) =>
  leaks.api.moneyLeaksApplyFix({ ...target(fix), confirm: true, expectedFingerprint, ...more });

test('adds one rule to those that the user has seen, and keeps all else', async () => {
  await putRules(own);
  const { fingerprint, diff } = await preview();
  expect(diff.filter(({ type }) => type === 'add').length).toBeGreaterThan(5);
  // A rule added after the preview gives the bucket another fingerprint, so the one in hand no
  // longer fits.
  await putRules(own, { ...own, ID: 'colleague', Prefix: 'old/' });
  const refusal = { success: false, code: 'LifecycleChanged' };
  expect(await apply(fingerprint)).toMatchObject(refusal);

  const seen = await preview();
  const ruleId = 'corvane-money-leaks-abort-incomplete-multipart';
  // A colleague comes between the last look and the change.
  const third: LifecycleRule = { ...own, ID: 'third', Prefix: 'third/' };
  const colleague = { ...own, ID: 'colleague', Prefix: 'old/' };
  // Two rules that were there and the new one make 3.
  expect(await apply(seen.fingerprint)).toEqual({
    success: true,
    bucketName: 'films',
    ruleId,
    noop: false,
    idCollision: false,
    verified: true,
    resultingRuleCount: 3,
    warnings: [expect.stringMatching(/^2 existing rules use the deprecated/)],
  });
  expect(await readRules()).toMatchObject({
    TransitionDefaultMinimumObjectSize: 'varies_by_storage_class',
    Rules: [
      { ID: 'own', Filter: { Prefix: 'drafts/' }, Expiration: { Days: 5 } },
      { ID: 'colleague', Filter: { Prefix: 'old/' } },
      { ID: ruleId, AbortIncompleteMultipartUpload: { DaysAfterInitiation: 7 } },
    ],
  });

  // Forgets the requests so far but not the rules, so the next apply has to find its rule in place
  // and write nothing.
  aws.reset();
  expect(await apply((await preview()).fingerprint)).toMatchObject({ noop: true, ruleId, verified: true });
  expect(aws.requests('PutBucketLifecycleConfiguration')).toEqual([]);

  const markers: LifecycleFix = { kind: 'expired-delete-markers' };
  const again = await preview(markers);
  // Lets the first read of the apply pass, which checks the fingerprint, and changes the rules
  // during the second, just before the write.
  aws.fault('GetBucketLifecycleConfiguration', {
    after: 1,
    times: 1,
    meanwhile: () => putRules(own, colleague, third),
  });
  expect(await apply(again.fingerprint, {}, markers)).toMatchObject(refusal);
  // The three rules just put there still stand; had the fix been written, there would be four.
  expect((await readRules()).Rules).toHaveLength(3);
});

test('asks for everything that a dangerous rule needs', async () => {
  // An empty prefix covers the whole bucket, which is why this fix also asks for the bucket's
  // name.
  const everything: LifecycleFix = { kind: 'log-expiration', days: 5, prefix: '' };
  const { fingerprint } = await preview(everything);
  const refused = async (more: object, fix: LifecycleFix = everything) => {
    const reply = await apply(fingerprint, more, fix);
    // Gives true on success and the code otherwise, so that one line can expect either.
    return reply.success || reply.code;
  };
  expect(await refused({ confirmWholeBucket: 'film' })).toBe('WHOLE_BUCKET_CONFIRMATION_REQUIRED');
  expect(await refused({ confirm: false, confirmWholeBucket: 'films' })).toBe('CONFIRMATION_REQUIRED');
  // Fingerprints are lowercase hex, so capitals are refused as malformed before anything is
  // compared. The abort fix needs no typed name and gets as far as this check.
  expect(await refused({ expectedFingerprint: fingerprint.toUpperCase() }, abort)).toBe('InvalidParameter');
  expect(await refused({ region: 'US-EAST-1' }, abort)).toBe('InvalidParameter');
  // What somebody else has reviewed is not reviewed.
  leaks.signIn({ ...aws.credentials, accessKeyId: 'AKIABOB' });
  leaks.signIn(aws.credentials);
  // The fingerprint covers the rules and not the fix, so it would still fit here. It is refused
  // because the new sign-in has dropped the record of the preview.
  expect(await refused({}, abort)).toBe('LifecycleChanged');
  // Another look makes the same fingerprint count again, as the rules have not changed.
  await preview(everything);
  aws.fault('PutBucketLifecycleConfiguration', { status: 403, code: 'AccessDenied' });
  expect(await apply(fingerprint)).toMatchObject({
    error:
      'Access denied. Your IAM principal needs s3:GetLifecycleConfiguration and s3:PutLifecycleConfiguration.',
  });
  aws.reset();
  // The denied write changed nothing, so the fingerprint still holds and the full name is all that
  // this rule needs.
  expect(await refused({ confirmWholeBucket: 'films' })).toBe(true);
});
