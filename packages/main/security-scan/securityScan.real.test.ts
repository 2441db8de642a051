/*
 * Runs security scans from request to stored result, against the AWS that `startAwsForTests` sets
 * up once for all tests here. Each test gets its own folder and scanner, fills the bucket, starts
 * a scan through `api` and waits until that is told as no longer running. It then reads the stored
 * run and findings, the progress events and at times the bucket itself. With `aws.fault` and
 * `aws.disconnect` some tests make requests fail, lag or break off, to see what the scan makes of
 * it.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import {
  GetBucketPolicyCommand,
  GetObjectAclCommand,
  GetPublicAccessBlockCommand,
  PutBucketPolicyCommand,
  PutObjectCommand,
  PutPublicAccessBlockCommand,
} from '@aws-sdk/client-s3';
import type { PiiFinding } from '@corvane/bridge/security-scan/findings.ts';
import type { PiiScanOptions, PiiScanRecord } from '@corvane/bridge/security-scan/scans.ts';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { startAwsForTests } from '../../../test/support/awsForTests.ts';
import { exposeBucket } from '../../../test/support/exposeBucket.ts';
import { temporaryFolder } from '../../../test/support/temporaryFolder.ts';
import { testSecrets } from './testSecrets.ts';
import { TestSecurityScan } from './testSecurityScan.ts';

const aws = await startAwsForTests({ bucket: { Bucket: 'photos' } });
const bucket = 'photos';
const region = 'us-east-1';
const allOn = {
  BlockPublicAcls: true,
  IgnorePublicAcls: true,
  BlockPublicPolicy: true,
  RestrictPublicBuckets: true,
};
let folder: string;
let scanner: TestSecurityScan;

beforeEach(() => {
  folder = temporaryFolder();
  scanner = new TestSecurityScan(folder, aws.credentials);
});
afterEach(() => {
  scanner.db.close();
  scanner[Symbol.dispose]();
});

const put = (Key: string, Body: string | Uint8Array = '', ContentType?: string) =>
  aws.client().send(new PutObjectCommand({ Bucket: bucket, Key, Body, ContentType }));

/**
 * Without this a scan also has a finding about Block Public Access, which would spoil the counts
 * in tests that look at objects alone.
 */
const close = () =>
  aws
    .client()
    .send(new PutPublicAccessBlockCommand({ Bucket: bucket, PublicAccessBlockConfiguration: allOn }));

async function start(options: Partial<PiiScanOptions> = {}): Promise<string> {
  const started = await scanner.api.piiStartScan({ bucket, region, options });
  expect(started).toMatchObject({ success: true });
  return 'runId' in started ? started.runId : '';
}

const onBusyComputer = { timeout: 20_000 };
/**
 * Asks again until the expectation holds. The longer limit replaces the one second that `waitFor`
 * allows by default.
 */
const ended = () =>
  vi.waitFor(
    async () => expect(await scanner.api.piiIsScanRunning({ bucket })).toMatchObject({ running: false }),
    onBusyComputer,
  );

/** Scans the bucket, and answers how that ended and what was found. */
async function scan(options?: Partial<PiiScanOptions>) {
  const runId = await start(options);
  await ended();
  // Takes the first run listed; the check of its id makes sure that it is the one just started, as
  // some tests scan more than once.
  const [run] = scanner.db.listScans('aws', bucket);
  expect(run!.id).toBe(runId);
  const record = JSON.parse(run!.optionsJson!) as PiiScanRecord;
  return { run: run!, record, findings: findingsOf(runId), last: scanner.progress.at(-1)! };
}

const findingsOf = (runId: string) => scanner.db.listFindings({ runId, limit: 1000 }).rows;
const brief = (findings: PiiFinding[]) =>
  findings
    .map(({ severity, category, key, evidence }) => [severity, category, key, evidence].join(' | '))
    .sort();

test('finds what is public and what was left lying, and keeps no secret', async () => {
  const { accessKey, secretKey, password } = testSecrets;
  await put('deploy/.env', `AWS_SECRET_ACCESS_KEY=${secretKey}\npassword="${password}"\n`);
  await put('notes.txt', `key ${accessKey}`);
  await put('binary.txt', new Uint8Array(2000));
  await put('picture.png', accessKey);
  await put('looks-like-text', accessKey, 'image/png');
  await put('empty.txt');
  await put('folder/');
  // 3000 spaces and a key of 20 characters make 3020 bytes, over the 2500 allowed below, so this
  // key is not found.
  await put('large.txt', `${' '.repeat(3000)}${accessKey}`);
  const policy = await exposeBucket(aws.client(), bucket);

  const { run, record, findings, last } = await scan({ checkObjectAcls: true, maxObjectSizeBytes: 2500 });
  // Evidence keeps the first and last four characters of a key and nothing of the password.
  expect(brief(findings)).toEqual(
    [
      'high | bpa_disabled |  | No Block Public Access configuration on this bucket',
      `high | public_bucket_policy |  | ${policy}`,
      'high | public_bucket_acl |  | READ to everyone (AllUsers)',
      'high | public_bucket_acl |  | WRITE to everyone (AllUsers)',
      'high | public_object_acl | open.txt | READ to everyone',
      'high | secret_aws_secret_key | deploy/.env | Zq7K************************TiBe',
      'medium | secret_generic_password | deploy/.env | **********',
      'high | secret_aws_access_key | notes.txt | AKIA************Z7Q2',
    ].sort(),
  );
  // Adds up to 8: `deploy/.env`, `notes.txt` and `open.txt` are read, the zero bytes are binary,
  // the two images go by name or content type, and one each is too large and empty. The marker
  // `folder/` is not counted.
  expect(record.contentCoverage).toEqual({
    contentScanned: 3,
    skippedBinary: 1,
    skippedType: 2,
    skippedOversize: 1,
    empty: 1,
    unreadable: 0,
    gone: 0,
  });
  expect(record).toMatchObject({ objectAclChecks: 'checked', objectAclCheckCounts: { checked: 8 } });
  expect(run).toMatchObject({ status: 'success', totalObjectsScanned: 8, totalFindings: 8 });
  expect(last).toMatchObject({
    phase: 'done',
    message: 'Scanned 8 objects (1 binary skipped), 8 findings.',
  });
  // Latin-1 turns each byte into one character, so database files can be searched as text for
  // these ASCII secrets.
  const files = readdirSync(folder).map((name) => readFileSync(join(folder, name), 'latin1'));
  for (const secret of [accessKey, secretKey, password]) expect(files.join('')).not.toContain(secret);
});

test('closes what is public, and nothing that is closed already', async () => {
  const policy = await exposeBucket(aws.client(), bucket);
  const { findings } = await scan({ checkObjectAcls: true });
  const idOf = (category: string) => findings.find((finding) => finding.category === category)!.id;
  const fix = (category: string, seen?: string) =>
    scanner.api.piiRemediateFinding({ findingId: idOf(category), seen: seen ?? null });

  // The policy goes only if the caller names the very one that is there. With none or another
  // named, the fix is refused and the finding stays open.
  expect(await fix('public_bucket_policy')).toMatchObject({ success: false });
  expect(await fix('public_bucket_policy', '{"Statement":[]}')).toMatchObject({ success: false });
  expect(scanner.db.getFinding(idOf('public_bucket_policy'))).toMatchObject({ status: 'open' });
  expect(await fix('public_bucket_policy', policy)).toEqual({
    success: true,
    action: 'deleted_bucket_policy',
  });
  expect(await fix('public_bucket_acl')).toEqual({ success: true, action: 'set_bucket_acl_private' });
  expect(await fix('public_object_acl')).toEqual({ success: true, action: 'set_object_acl_private' });
  expect(await fix('bpa_disabled')).toEqual({ success: true, action: 'applied_block_public_access' });
  const block = await aws.client().send(new GetPublicAccessBlockCommand({ Bucket: bucket }));
  expect(block.PublicAccessBlockConfiguration).toEqual(allOn);
  const acl = await aws.client().send(new GetObjectAclCommand({ Bucket: bucket, Key: 'open.txt' }));
  // The grant that remains is the owner's; a private ACL has no other.
  expect(acl.Grants).toHaveLength(1);
  expect((await scan({ checkObjectAcls: true })).findings).toEqual([]);

  // Somebody has given the bucket a policy that lets no stranger in.
  const Policy = policy.replace('"*"', '{"AWS":"arn:aws:iam::123456789012:root"}');
  // Block Public Access is on by now, but it refuses public policies only, so this one gets
  // through.
  await aws.client().send(new PutBucketPolicyCommand({ Bucket: bucket, Policy }));
  // The finding is old and the policy named matches the one in place, yet that is not deleted,
  // because it is no longer public.
  expect(await fix('public_bucket_policy', Policy)).toEqual({ success: true, action: 'nothing_left_to_do' });
  expect(await aws.client().send(new GetBucketPolicyCommand({ Bucket: bucket }))).toMatchObject({ Policy });
});

test('names no fix for a secret, and fixes only on the server that was scanned', async () => {
  await put('notes.txt', testSecrets.accessKey);
  const { findings } = await scan();
  const [open, secret] = findings;
  expect(await scanner.api.piiRemediateFinding({ findingId: secret!.id })).toEqual({
    success: false,
    error:
      'No automated remediation available for category "secret_aws_access_key". Open the object and remove the secret manually.',
  });
  // Naming an endpoint makes this another server to the scanner, even with the same keys.
  scanner.signIn(aws.credentials, aws.endpoint);
  const elsewhere = {
    success: false,
    error: 'This was found on another server. Sign in there to deal with it.',
  };
  expect(await scanner.api.piiRemediateFinding({ findingId: open!.id })).toEqual(elsewhere);
  expect(await scanner.api.piiDismissFinding({ findingId: secret!.id })).toEqual(elsewhere);
  // Runs are kept apart by server: nothing is listed or removed here, while the finding can still
  // be dismissed after the return below.
  expect(await scanner.api.piiListScans({ bucket })).toEqual({ success: true, scans: [] });
  expect(await scanner.api.piiClearForBucket({ bucket })).toEqual({ success: true, removed: 0 });
  scanner.signIn(aws.credentials);
  expect(await scanner.api.piiDismissFinding({ findingId: secret!.id })).toEqual({ success: true });
  expect(await scanner.api.piiClearForBucket({ bucket })).toEqual({ success: true, removed: 3 });
});

test('on a server of one’s own, says what that does not know, and leaves uploads alone', async () => {
  scanner.signIn(aws.credentials, aws.endpoint);
  // 501 says that the server lacks the operation. That is told in the message and makes no
  // finding, unlike the 403 in the next test.
  aws.fault({ operation: 'GetBucketPolicyStatus' }, { status: 501, code: 'NotImplemented' });
  const runId = await start();
  await ended();
  expect(scanner.progress.at(-1)!.message).toBe(
    'No objects under this prefix; 1 bucket-level finding. Not checked, as this server does not know it: Bucket policy.',
  );
  const [finding] = findingsOf(runId);
  expect(await scanner.api.piiRemediateFinding({ findingId: finding!.id })).toMatchObject({ success: true });
  const block = await aws.client().send(new GetPublicAccessBlockCommand({ Bucket: bucket }));
  // `BlockPublicAcls` stays off here, as it would make the server turn down uploads that ask for a
  // public ACL.
  expect(block.PublicAccessBlockConfiguration).toEqual({ ...allOn, BlockPublicAcls: false });
  // Three of the four settings are enough on such a server: the new scan tells of no bucket-level
  // finding.
  await start();
  await ended();
  expect(scanner.progress.at(-1)!.message).toMatch(/^No objects found to scan\. Not checked/);
});

test('a bucket that the user may not ask about is one with unknown settings', async () => {
  for (const operation of ['GetPublicAccessBlock', 'GetBucketPolicyStatus', 'GetBucketAcl'])
    aws.fault({ operation }, { status: 403, code: 'AccessDenied' });
  const { findings, run } = await scan();
  expect(findings.map(({ category, severity }) => [category, severity])).toEqual([
    ['bpa_unknown', 'low'],
    ['bucket_policy_unknown', 'low'],
    ['bucket_acl_unknown', 'low'],
  ]);
  expect(run.status).toBe('success');
  // Only the demand for completeness turns the unknown settings into a failure, and the three
  // findings are kept even then.
  expect((await scan({ requireCompleteScan: true })).run).toMatchObject({
    status: 'failed',
    totalFindings: 3,
    error: expect.stringContaining('Incomplete security check'),
  });
});

test('says when it was not to look at all objects', async () => {
  await close();
  for (const key of ['a', 'b', 'c/', 'd']) await put(key);
  const limited = await scan({ maxObjects: 2 });
  expect(limited.record.hasMoreObjects).toBe(true);
  expect(limited.last.message).toBe(
    'Scanned 2 objects, 0 findings. There are more objects than the scan was allowed to look at.',
  );
  // Three are enough for four keys, since `c/` merely marks a folder. With two, `d` is left over.
  expect((await scan({ maxObjects: 3, requireCompleteScan: true })).run.status).toBe('success');
  expect((await scan({ maxObjects: 2, requireCompleteScan: true })).run).toMatchObject({
    status: 'failed',
    error: expect.stringContaining('object limit reached'),
  });
});

test('goes on while the way to S3 is slow, breaks and ends, and objects go, and its counts add up', async () => {
  await close();
  const total = 40;
  // The key comes after 5000 dots, so a reply cut off after 1000 bytes does not hold it: the
  // counts add up only if the scan gets the rest.
  for (let index = 0; index < total; index += 1)
    await put(`${index}.txt`, `${'.'.repeat(5000)} ${testSecrets.accessKey}`);
  aws.fault({ operation: 'GetObject', key: '7.txt' }, { status: 404, code: 'NoSuchKey' });
  // So that the scan cannot end before the connection does.
  const isBack = Promise.withResolvers<void>();
  aws.fault({ operation: 'GetObject', key: '39.txt' }, { delay: isBack.promise });
  aws.fault('GetObject', { share: 0.3, cutReplyAfter: 1000 });
  aws.fault('GetObject', { share: 0.2, seed: 2, status: 503, code: 'SlowDown' });
  aws.fault('GetObject', { share: 0.3, seed: 3, delay: 50 });
  // Looks through all events so far and not just the last, since the one awaited may already have
  // been followed by others.
  const told = (news: object) =>
    vi.waitFor(() => expect(scanner.progress).toContainEqual(expect.objectContaining(news)), onBusyComputer);
  const scanning = scan({ requireCompleteScan: true });
  // Waits for the first object, so that the connection goes in the midst of the scan and not
  // before it.
  await told({ objectsScanned: 1 });
  const reconnect = await aws.disconnect();
  await told({ message: 'Waiting for the network…' });
  await reconnect();
  isBack.resolve();
  const { run, record } = await scanning;
  // The object that has gone counts as looked at but has no finding, hence 40 and 39. It does not
  // make the check incomplete.
  expect(run).toMatchObject({ status: 'success', totalObjectsScanned: total, totalFindings: total - 1 });
  expect(record.contentCoverage).toMatchObject({ contentScanned: total - 1, gone: 1 });
});

test.each([
  ['the user', async () => void (await scanner.api.piiCancelScan({ bucket })), undefined],
  ['a sign-out', async () => void (await scanner.logOut()), 'Stopped because you signed out.'],
])('ended by %s it keeps what it found, and says so', async (_, end, error) => {
  await put('a.txt', testSecrets.accessKey);
  await put('b.txt', testSecrets.accessKey);
  // The reply stops after 5 bytes and stays open, so the scan is still running when the test ends
  // it.
  aws.fault({ operation: 'GetObject', key: 'b.txt' }, { cutReplyAfter: 5, freeze: true });
  const runId = await start();
  expect(await scanner.api.piiStartScan({ bucket, region })).toMatchObject({ error: 'alreadyRunning' });
  expect(await scanner.api.piiClearForBucket({ bucket })).toMatchObject({ success: false });
  // Only once `a.txt` is counted may the scan be ended, or its finding might be missing below.
  await vi.waitFor(
    () => expect(scanner.progress.at(-1)).toMatchObject({ objectsScanned: 1 }),
    onBusyComputer,
  );
  await end();
  await ended();
  const [run] = scanner.db.listScans('aws', bucket);
  expect([run!.status, run!.error, run!.totalFindings]).toEqual(['cancelled', error, 2]);
  // One finding is about the bucket and has an empty key, the other is the secret in `a.txt`.
  expect(findingsOf(runId).map(({ key }) => key)).toEqual(['', 'a.txt']);
  expect(await scanner.api.piiCancelScan({ bucket })).toMatchObject({ error: 'notRunning' });
});
