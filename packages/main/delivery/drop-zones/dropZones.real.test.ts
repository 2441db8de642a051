/*
 * Runs the drop zones' requests against a local S3 and checks both the replies and what is left in
 * the bucket. A test creates zones through `session.api`, posts files with `send` as a stranger's
 * browser would, and reads policy, CORS rules and objects back with a client of its own.
 * `aws.fault` makes chosen S3 operations fail, to show that a failure leaves settings as they were
 * or is reported. The session is made anew for each test, while the bucket's name and the server
 * are shared.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import {
  CreateBucketCommand,
  GetBucketCorsCommand,
  GetBucketPolicyCommand,
  GetObjectCommand,
  GetPublicAccessBlockCommand,
  HeadObjectCommand,
  ListObjectsV2Command,
  PutBucketCorsCommand,
  PutBucketPolicyCommand,
  PutObjectCommand,
  PutPublicAccessBlockCommand,
} from '@aws-sdk/client-s3';
import type { NewDropZone, SignedForm } from '@corvane/bridge/delivery/dropZones.ts';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { startLocalAws } from '../../../../test/aws/index.ts';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { TestDropZones } from './testDropZones.ts';

const Bucket = 'inbox';
/**
 * Started once for the tests below. They count on a bucket without leftovers: the hosting test
 * expects a `KeyCount` of 0, although the upload test puts files into a bucket of the same name.
 */
const aws = await startAwsForTests({ bucket: { Bucket } });
let session: TestDropZones;
beforeEach(() => {
  session = new TestDropZones(aws.credentials);
});
afterEach(() => session[Symbol.dispose]());

/**
 * A valid zone from which tests differ by a field or two. The spaces around the name and the
 * missing slash after the prefix are there to be tidied, and the limit of 20 bytes lets a body of
 * 21 characters fail.
 */
const invoices: NewDropZone = {
  name: ' Invoices ',
  bucketName: Bucket,
  prefix: 'incoming',
  region: 'us-east-1',
  expiresInSeconds: 3600,
  maxSizeBytes: 20,
  maxFiles: null,
  allowedContentTypes: [],
  template: 'minimal',
};

/** What was asked for; a test ends with the reason when there is none. */
async function done<Reply extends { success: boolean }>(asked: Promise<Reply>) {
  // Narrows the reply to its successful form, so that tests can read its fields without checking
  // `success` themselves.
  const reply = await asked;
  if (!reply.success) throw new Error((reply as unknown as { error: string }).error);
  return reply as Extract<Reply, { success: true }>;
}
const create = async (more: Partial<NewDropZone> = {}) =>
  (await done(session.api.dropZonesCreate({ ...invoices, ...more }))).zone;

/** Sends a file as the page does, and answers the status and what S3 says. */
async function send(
  { url, fields, keyPrefix }: SignedForm,
  changed: Record<string, string> = {},
  body = 'hello',
) {
  const form = new FormData();
  // `changed` is spread last, so a test can replace a signed field, the key or the type, or add a
  // field the policy does not know.
  const all = { key: `${keyPrefix}a.txt`, 'Content-Type': 'text/plain', ...fields, ...changed };
  for (const [name, value] of Object.entries(all)) form.append(name, value);
  // The file has to be the last field, as S3 ignores the fields that come after it.
  form.append('file', new Blob([body]), 'a.txt');
  // Browsers send the origin "null" for a page opened from disk, which is how a saved upload page
  // runs.
  const reply = await fetch(url, { method: 'POST', body: form, headers: { origin: 'null' } });
  const text = await reply.text();
  // A refusal reads like "403 AccessDenied Invalid according to Policy…". Without an error in the
  // body only the status is left, such as "204".
  const told = /<Code>(.*)<\/Code><Message>(.*?)<\/Message>/.exec(text)?.slice(1) ?? [];
  return [reply.status, ...told].join(' ');
}

test('keeps the zones of each account, and refuses what can be none', async () => {
  const zone = await create({ note: ' Thanks ', allowedContentTypes: ['Image/*', 'application/pdf'] });
  expect(zone).toMatchObject({ name: 'Invoices', prefix: 'incoming/', note: 'Thanks', region: 'us-east-1' });
  expect(zone.allowedContentTypes).toEqual(['image/', 'application/pdf']);
  const { zones } = await done(session.api.dropZonesList());
  // `keyPrefix` is worked out for the reply and is not part of the created record: the zone's
  // folder, then twelve hex digits and a hyphen that keep its uploads apart from other files
  // there.
  expect(zones).toEqual([
    { ...zone, expired: false, keyPrefix: expect.stringMatching(/^incoming\/[0-9a-f]{12}-$/) },
  ]);

  // Under another account the zone can neither be seen nor deleted, even by someone who knows its
  // id.
  session.accountName = 'another';
  expect(await session.api.dropZonesList()).toEqual({ success: true, zones: [] });
  expect(await session.api.dropZonesDelete({ id: zone.id })).toMatchObject({ code: 'NotFound' });
  // The limit counts per account. The zone made above belongs to the first one, so all 50 fit here
  // and the next is refused.
  for (let count = 0; count < 50; count++) await create();
  expect(await session.api.dropZonesCreate(invoices)).toMatchObject({ code: 'LimitExceeded' });
  session.signOut();
  expect(await session.api.dropZonesList()).toMatchObject({ code: 'NotLoggedIn', error: 'Not logged in.' });
});

test.each([
  [{ name: ' ' }, 'Name is required.'],
  [{ prefix: 'a/../b' }, "prefix may not contain '..'."],
  [{ prefix: '/a' }, "prefix must not start with '/'."],
  [{ expiresInSeconds: 604_801 }, 'expiresInSeconds cannot exceed 604800 (7 days).'],
  [{ maxSizeBytes: 0 }, 'maxSizeBytes must be a positive number.'],
  [{ maxSizeBytes: 5 * 2 ** 30 + 1 }, 'maxSizeBytes cannot exceed 5368709120 (5 GB).'],
  [{ maxFiles: 2.5 }, 'maxFiles must be a positive integer or null.'],
  [{ maxFiles: 1500 }, 'maxFiles cannot exceed 1000.'],
  [
    { allowedContentTypes: ['*/*'] },
    'allowedContentTypes entries must be non-empty strings (use `[]` for any type).',
  ],
])('refuses %j', async (fields, error) => {
  const reply = await session.api.dropZonesCreate({ ...invoices, ...fields });
  expect(reply).toEqual({ success: false, code: 'InvalidParameter', error });
});

test('lets strangers bring files, and nothing but that', async () => {
  const client = aws.client();
  // This file lies in the zone's folder but lacks the zone's own key prefix. It must neither be
  // overwritten by an upload nor show up in the list of uploads.
  await client.send(new PutObjectCommand({ Bucket, Key: 'incoming/contract.pdf', Body: 'signed' }));
  const zone = await create({ allowedContentTypes: ['text/'] });
  const { presigned } = await done(session.api.dropZonesGetUploadHTML({ id: zone.id }));
  // The exact list matters: a field added here without need would also have to be allowed by the
  // policy.
  expect(Object.keys(presigned.fields)).toEqual([
    'x-amz-algorithm',
    'x-amz-credential',
    'x-amz-date',
    'policy',
    'x-amz-signature',
  ]);
  expect(await send(presigned)).toBe('204');
  const condition = '403 AccessDenied Invalid according to Policy: Policy Condition failed:';
  // One byte more than the zone's limit of 20.
  expect(await send(presigned, {}, 'x'.repeat(21))).toMatch('400 EntityTooLarge');
  expect(await send(presigned, { 'Content-Type': 'image/png' })).toMatch(condition);
  expect(await send(presigned, { key: 'elsewhere/a.txt' })).toMatch(condition);
  expect(await send(presigned, { key: 'incoming/contract.pdf' })).toMatch(condition);
  expect(await send(presigned, { acl: 'public-read' })).toMatch('Extra input fields: acl');
  // Rewrites the folder in the policy but keeps the old signature, which no longer matches the
  // changed text.
  const policy = Buffer.from(presigned.fields.policy!, 'base64')
    .toString()
    .replace('incoming/', 'elsewhere/');
  const forged = { policy: Buffer.from(policy).toString('base64') };
  expect(await send(presigned, forged)).toMatch('403 SignatureDoesNotMatch');

  // What was there before is no upload.
  const { uploads } = await done(session.api.dropZonesListUploads({ id: zone.id }));
  // Of all the attempts above only the first has left an object: "hello", with its 5 bytes.
  expect(uploads).toMatchObject([{ key: `${presigned.keyPrefix}a.txt`, size: 5 }]);
  const { ContentType } = await client.send(new HeadObjectCommand({ Bucket, Key: uploads[0]!.key }));
  expect(ContentType).toBe('text/plain');
});

test('ends with the zone, or before with the keys that have signed it', async () => {
  // The zone runs out in real time, so the checks below poll until S3 and then the list say so.
  const short = await create({ expiresInSeconds: 1 });
  const { presigned } = await done(session.api.dropZonesGetUploadHTML({ id: short.id }));
  await expect.poll(() => send(presigned)).toMatch('Policy expired');
  // In a policy, time has no parts of a second.
  await expect.poll(async () => (await done(session.api.dropZonesList())).zones[0]!.expired).toBe(true);
  expect(await session.api.dropZonesGetUploadHTML({ id: short.id })).toMatchObject({ code: 'Expired' });
  expect(await session.api.dropZonesHostPage({ id: short.id })).toMatchObject({ code: 'Expired' });

  const { id } = await create();
  // The zone would last an hour, but the credentials end in ten minutes. A form signed with them
  // stops working then, so `endsAt` has to name the earlier moment, in the reply as well as on the
  // page.
  const soon = Date.now() + 600_000;
  session.clients.setCredentials({ ...aws.credentials, region: 'us-east-1' }, 'sso', 'work', soon);
  const { endsAt, html } = await done(session.api.dropZonesGetUploadHTML({ id }));
  expect(endsAt).toBe(new Date(soon).toISOString());
  expect(html).toContain(`<time datetime="${endsAt}">`);
});

test('saves the page as one file in which names are only text', async () => {
  // The name tries to close a script and to open an element, so it would show up in the page if it
  // were not escaped.
  const name = '</script><img src=x onerror=alert(1)>';
  const { id } = await create({ name });
  // No `savePath` is set yet, which stands for a save dialog that was closed.
  expect(await session.api.dropZonesSaveHTMLToDisk({ id })).toMatchObject({ code: 'Cancelled' });
  session.savePath = join(session.folder, 'page.html');
  await done(session.api.dropZonesSaveHTMLToDisk({ id }));
  const html = readFileSync(session.savePath, 'utf8');
  expect(html).toContain('<h1>&lt;/script&gt;&lt;img src=x onerror=alert(1)&gt;</h1>');
  expect(html).not.toContain('<img');
});

/**
 * Grants reading of the whole bucket to everybody unless `more` narrows it; its fields replace the
 * defaults.
 */
const statement = (Sid: string, more: object = {}) => ({
  Sid,
  Effect: 'Allow',
  Principal: '*',
  Action: 's3:GetObject',
  Resource: `arn:aws:s3:::${Bucket}/*`,
  ...more,
});
/**
 * The condition ties reading to a range of addresses, so S3 does not count this statement as
 * public. It stands for a policy of the user's that has to survive.
 */
const ofOffice = statement('Office', { Condition: { IpAddress: { 'aws:SourceIp': '192.0.2.0/24' } } });
/**
 * Replaces the bucket's whole policy, as S3 keeps just one.
 */
const putPolicy = (...Statement: object[]) =>
  aws
    .client()
    .send(
      new PutBucketPolicyCommand({ Bucket, Policy: JSON.stringify({ Version: '2012-10-17', Statement }) }),
    );
const readPolicy = async () =>
  JSON.parse((await aws.client().send(new GetBucketPolicyCommand({ Bucket }))).Policy!).Statement;
const closed = {
  BlockPublicAcls: true,
  IgnorePublicAcls: true,
  BlockPublicPolicy: true,
  RestrictPublicBuckets: true,
};
const putBlock = (PublicAccessBlockConfiguration = closed) =>
  aws.client().send(new PutPublicAccessBlockCommand({ Bucket, PublicAccessBlockConfiguration }));
const readBlock = async () =>
  (await aws.client().send(new GetPublicAccessBlockCommand({ Bucket }))).PublicAccessBlockConfiguration;
/**
 * Only the two settings that concern policies are turned off. Those for ACLs stay on, as the pages
 * are shown through a policy.
 */
const lowered = { ...closed, BlockPublicPolicy: false, RestrictPublicBuckets: false };

test('shows the pages to everybody and nothing else, and takes that back', async () => {
  await putPolicy(ofOffice);
  await putBlock();
  expect(await session.api.dropZonesCheckPublicAccess({ bucketName: Bucket })).toMatchObject({
    ok: false,
    blockers: ['BlockPublicPolicy', 'RestrictPublicBuckets', 'MissingPolicyStatement'],
  });
  // S3 holds on to the earlier setting for a moment.
  aws.fault('PutBucketPolicy', { times: 1, status: 403, code: 'AccessDenied' });
  // The single 403 must not reach the caller: success here means that the policy was sent again
  // after the refusal.
  expect(await session.api.dropZonesEnsurePublicAccess({ bucketName: Bucket })).toEqual({
    success: true,
    applied: { bpaChanged: true, policyChanged: true },
  });
  expect(await session.api.dropZonesCheckPublicAccess({ bucketName: Bucket })).toMatchObject({ ok: true });
  expect(await readBlock()).toEqual(lowered);
  // Only the folder of hosted pages is opened, so uploads elsewhere in the bucket stay private.
  const pages = statement('DropZonesPublicRead', { Resource: `arn:aws:s3:::${Bucket}/dropzones/*` });
  expect(await readPolicy()).toEqual([ofOffice, pages]);

  const revoke = () => session.api.dropZonesRevokePublicAccess({ bucketName: Bucket });
  // `deletedAll` is false because the office's statement remains in the policy. A second call
  // finds nothing of its own and says so without failing.
  expect(await revoke()).toMatchObject({ removed: true, deletedAll: false });
  expect(await readPolicy()).toEqual([ofOffice]);
  expect(await revoke()).toMatchObject({ removed: false });
});

test('leaves Block Public Access as it was when the pages cannot be shown', async () => {
  const ensure = () => session.api.dropZonesEnsurePublicAccess({ bucketName: Bucket });
  // `BlockPublicPolicy` has to be off for S3 to accept the public "Site" statement at all.
  // `RestrictPublicBuckets` still keeps strangers out, and turning it off for the pages would open
  // the whole site too, so the request is refused before anything changes.
  await putBlock({ ...closed, BlockPublicPolicy: false });
  await putPolicy(statement('Site'));
  expect(await ensure()).toMatchObject({
    code: 'OthersBecomePublic',
    error: expect.stringContaining('“Site”'),
  });
  expect(await readBlock()).toEqual({ ...closed, BlockPublicPolicy: false });

  await putPolicy(ofOffice);
  await putBlock();
  // Here the policy fails for good, after Block Public Access had to be lowered for it. The
  // settings must be back to `closed` afterwards.
  aws.fault('PutBucketPolicy', { status: 400, code: 'MalformedPolicy' });
  expect(await ensure()).toMatchObject({ code: 'MalformedPolicy' });
  expect(await readBlock()).toEqual(closed);
  // A policy that cannot be read must give an error, not a report that the statement is missing.
  aws.fault('GetBucketPolicy', { status: 403, code: 'AccessDenied' });
  expect(await session.api.dropZonesCheckPublicAccess({ bucketName: Bucket })).toMatchObject({
    success: false,
    code: 'AccessDenied',
  });
});

test('makes no zone where everybody can read', async () => {
  const refusal = async (prefix: string) => {
    const reply = await session.api.dropZonesCreate({ ...invoices, prefix });
    return reply.success ? 'made' : reply.code;
  };
  // This folder is refused even without a policy, as it is the one that gets opened for hosted
  // pages.
  expect(await refusal('dropzones/inbox')).toBe('PublicPrefix');
  const { id } = await create({ prefix: 'site/inbox' });
  // Anyone can send any referrer, so a statement with this condition still counts as public.
  const byLink = { StringLike: { 'aws:Referer': 'https://example.com/*' } };
  // "One" opens a single key. Uploads into `incoming/` start with the zone's own prefix and cannot
  // have that key, so a zone there is still allowed, unlike one below `site/`.
  await putPolicy(
    ofOffice,
    statement('Site', { Resource: `arn:aws:s3:::${Bucket}/site/*`, Condition: byLink }),
    statement('One', { Resource: `arn:aws:s3:::${Bucket}/incoming/price.pdf` }),
  );
  expect(await refusal('incoming')).toBe('made');
  expect(await refusal('site/new')).toBe('PublicPrefix');
  // It was made before the site.
  expect(await session.api.dropZonesGetUploadHTML({ id })).toMatchObject({ code: 'PublicPrefix' });
  // If the policy cannot be read, nobody knows whether the folder is public, so no zone is made.
  aws.fault('GetBucketPolicy', { status: 403, code: 'AccessDenied' });
  expect(await refusal('incoming')).toBe('AccessDenied');
});

test('changes only its own CORS rule, and none that could not be read', async () => {
  // Somebody else's rule, which must outlast every change below.
  const own = { ID: 'site', AllowedMethods: ['GET'], AllowedOrigins: ['https://example.com'] };
  const put = new PutBucketCorsCommand({ Bucket, CORSConfiguration: { CORSRules: [own] } });
  const read = async () => (await aws.client().send(new GetBucketCorsCommand({ Bucket }))).CORSRules;
  await aws.client().send(put);
  const { api } = session;
  const bucket = { bucketName: Bucket };
  // Putting CORS rules replaces the whole set. Taking a failed read for an empty set would
  // therefore wipe out the rule of the site.
  const heal = aws.fault('GetBucketCors', { status: 403, code: 'AccessDenied' });
  expect(await api.dropZonesApplyCors(bucket)).toMatchObject({ success: false, code: 'AccessDenied' });
  heal();
  expect(await read()).toMatchObject([own]);

  expect(await api.dropZonesCheckCors(bucket)).toEqual({ success: true, configured: false });
  // Applied twice on purpose: the second time must not add the same rule again.
  await done(api.dropZonesApplyCors(bucket));
  await done(api.dropZonesApplyCors(bucket));
  expect(await read()).toMatchObject([own, { ID: 'mirelo-dropzones' }]);
  expect(await api.dropZonesCheckCors(bucket)).toEqual({ success: true, configured: true });
  expect(await api.dropZonesRemoveCors(bucket)).toMatchObject({ removed: true, deletedAll: false });
  expect(await read()).toMatchObject([own]);
  expect(await api.dropZonesRemoveCors(bucket)).toMatchObject({
    removed: false,
    reason: 'mirelo-dropzones rule not found',
  });
});

test('gives out a link once everybody can open the page, and keeps track of pages that stay', async () => {
  const { id } = await create();
  const list = async () => (await aws.client().send(new ListObjectsV2Command({ Bucket }))).KeyCount;
  // The page cannot be opened by strangers yet, so no link is given out and no object stays
  // behind.
  expect(await session.api.dropZonesHostPage({ id })).toMatchObject({ code: 'PageNotPublic' });
  expect(await list()).toBe(0);

  await done(session.api.dropZonesEnsurePublicAccess({ bucketName: Bucket }));
  const { hostKey, publicUrl } = await done(session.api.dropZonesHostPage({ id }));
  expect(hostKey).toBe(`dropzones/${id}.html`);
  const page = await fetch(publicUrl);
  expect([page.status, page.headers.get('content-type')]).toEqual([200, 'text/html; charset=utf-8']);
  expect((await page.text()).startsWith('<!doctype html>')).toBe(true);

  // The zone is paused even though its page cannot be deleted. The key stays in `hostedKeys`, so
  // that the page is not forgotten and can be taken down later.
  const heal = aws.fault('DeleteObjects', { status: 403, code: 'AccessDenied' });
  const paused = await done(session.api.dropZonesSetEnabled({ id, enabled: false }));
  expect(paused).toMatchObject({ pagesDeleted: 0, errors: [{ key: hostKey }] });
  expect(paused.zone).toMatchObject({ disabled: true, hostedKeys: [hostKey] });
  expect(await session.api.dropZonesHostPage({ id })).toMatchObject({ code: 'Disabled' });
  heal();
  expect(await session.api.dropZonesUnhostPage({ id, hostKey })).toMatchObject({ pagesDeleted: 1 });
  // Once the last page is gone the field itself disappears, rather than staying as an empty list.
  expect((await done(session.api.dropZonesList())).zones[0]).not.toHaveProperty('hostedKeys');
  expect(await list()).toBe(0);
});

test('stays with the server of a compatible connection', async () => {
  // `await using` stops this second server when the test ends, also when it fails.
  await using server = await startLocalAws();
  await server.client().send(new CreateBucketCommand({ Bucket }));
  session.signIn(server.credentials, server.endpoint);
  const { id } = await create();
  const { presigned } = await done(session.api.dropZonesGetUploadHTML({ id }));
  // The bucket stands in the path and not in the host name.
  expect(presigned.url).toBe(`${server.endpoint}/${Bucket}/`);
  expect(await send(presigned)).toBe('204');
  await done(session.api.dropZonesEnsurePublicAccess({ bucketName: Bucket }));
  const { publicUrl } = await done(session.api.dropZonesHostPage({ id }));
  expect((await fetch(publicUrl)).status).toBe(200);
  const [put] = server.requests('PutObject');
  expect(put!.headers).not.toHaveProperty('x-amz-server-side-encryption');
  // Nothing may have gone to the first server, neither the zone's checks nor the page or the
  // upload.
  expect(aws.requests()).toEqual([]);
  const { Body } = await server
    .client()
    .send(new GetObjectCommand({ Bucket, Key: `${presigned.keyPrefix}a.txt` }));
  expect(await Body!.transformToString()).toBe('hello');
});
