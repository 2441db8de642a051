/*
 * Runs the ACL requests of the window, by way of TestPermissions, against an AWS made for tests,
 * and looks both at the answers and at the requests that arrived there. The tests count on the
 * bucket photos starting with one grant, full control for its owner. Beside plain reading and
 * writing they cover lists that changed since they were seen, grants of unknown kinds, refused
 * input and replies that get lost. Where a change must not happen, the proof is that no
 * PutBucketAcl was recorded.
 */
import type { AclChoice, AclGrant, AclGrantee } from '@corvane/bridge/permissions/acl.ts';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { TestPermissions } from '../testPermissions.ts';

const photos = { bucketName: 'photos' };
const id = '75aa57f09aa0c8caeab4f8c24e99d10f8e7faeebf76c078efc7c6caea54ba06a';
const owner = { id, displayName: 'webfile' };
const grant = (permission: string, grantee: AclGrantee): AclGrant => ({ grantee, permission });
/**
 * Without a display name, which is no hindrance in toEqual: it passes over keys whose value is
 * undefined.
 */
const ours = grant('FULL_CONTROL', { type: 'CanonicalUser', id });
/**
 * The ampersand has to be escaped in the XML on its way out and restored on its way back.
 */
const friends = grant('READ_ACP', { type: 'CanonicalUser', id: 'friend', displayName: 'Ann & Bo' });
const everybodys = grant('READ', { type: 'Group', uri: 'http://acs.amazonaws.com/groups/global/AllUsers' });
/** What S3 answered for the bucket "later", once it knows more than this program. */
const laterAcl = `<AccessControlPolicy><Owner><ID></ID></Owner><AccessControlList>
<Grant><Grantee xmlns:xsi="http://www.w3.org/2001/XMLSchema-instance" xsi:type="Team"><ID>red</ID></Grantee>
<Permission>LIST</Permission></Grant><Grant/></AccessControlList></AccessControlPolicy>`;
let session: TestPermissions;

/**
 * Only reading the ACL of the bucket "later" gets the prepared answer.
 */
const aws = await startAwsForTests({
  bucket: { Bucket: 'photos' },
  answers: [{ match: { operation: 'GetBucketAcl', bucket: 'later' }, reply: () => new Response(laterAcl) }],
});
// A new session for every test, so that an endpoint set in one does not reach the next.
beforeEach(() => {
  session = new TestPermissions(aws.credentials);
});
afterEach(() => session[Symbol.dispose]());

/**
 * The default for seen is the list that the bucket starts with; a test that has changed the bucket
 * since must pass what is there now.
 */
const put = (acl: AclChoice, seen = [ours]) => session.api.putBucketAcl({ ...photos, acl, seen });
const readGrants = async () => {
  const reply = await session.api.getBucketAcl(photos);
  // A failed read gives false, which no expected list equals.
  return reply.success && reply.acl.grants;
};

test('a bucket gets other grants, all at once, and keeps its owner', async () => {
  expect(await session.api.getBucketAcl({ bucketName: ' photos\n' })).toEqual({
    success: true,
    acl: { owner, grants: [ours] },
  });
  // The owner's grant is put in the middle, so the comparison after it also shows that the order
  // is kept.
  const grants = [everybodys, ours, friends];
  expect(await put({ grants })).toEqual({ success: true });
  expect(await session.api.getBucketAcl(photos)).toEqual({ success: true, acl: { owner, grants } });
});

test('a list that S3 knows by name goes before grants', async () => {
  expect(await put({ cannedAcl: 'public-read', grants: [friends] })).toEqual({ success: true });
  // The grant to friends is missing here, which shows that the named list alone was used.
  expect(await readGrants()).toEqual([ours, everybodys]);
  // For a bucket, this is another word for "private".
  for (const cannedAcl of ['bucket-owner-read', 'bucket-owner-full-control']) {
    // On the second pass the bucket is private already and no longer fits the seen list. It still
    // succeeds, since the bucket has what is wanted.
    expect(await put({ cannedAcl }, [ours, everybodys])).toEqual({ success: true });
    expect(await readGrants()).toEqual([ours]);
  }
});

test('grants that others have changed stay', async () => {
  const refusal = { success: false, code: 'SettingsChanged' };
  await put({ grants: [ours, friends] });
  // Forgets the requests so far, or the write that prepares this test would count in the check for
  // none below. The grants it wrote stay.
  aws.reset();
  expect(await put({ cannedAcl: 'public-read' })).toMatchObject(refusal);
  // A seen list with one grant too many is as outdated as one with too few.
  expect(await put({ grants: [ours, everybodys] }, [ours, everybodys, friends])).toMatchObject(refusal);
  // The same two grants in another order are no change: this succeeds, and the next line shows
  // that nothing was written for it.
  expect(await put({ grants: [friends, ours] })).toEqual({ success: true });
  expect(aws.requests('PutBucketAcl')).toEqual([]);
  // The friend's display name is left out and the order is turned round, yet the list still counts
  // as the one that was seen.
  const nameless = grant('READ_ACP', { type: 'CanonicalUser', id: 'friend' });
  expect(await put({ cannedAcl: 'private' }, [nameless, ours])).toEqual({ success: true });
  expect(await readGrants()).toEqual([ours]);
});

test('grants of a kind that came after this program are shown, but not sent back half', async () => {
  // The type Team becomes Unknown but keeps its ID, while the empty grant has nothing to keep and
  // gets Unknown for its permission too.
  const unknown = [grant('LIST', { type: 'Unknown', id: 'red' }), grant('Unknown', { type: 'Unknown' })];
  const later = { bucketName: 'later' };
  expect(await session.api.getBucketAcl(later)).toEqual({
    success: true,
    acl: { owner: { id: '' }, grants: unknown },
  });
  // The grants are converted before the ACL is read, so this fails for the unknown grantee and not
  // yet for the empty owner ID.
  expect(
    await session.api.putBucketAcl({ ...later, acl: { grants: [ours, ...unknown] }, seen: unknown }),
  ).toMatchObject({
    code: 'InvalidParameter',
    error: expect.stringContaining('to whom one of the grants is given, so nothing was saved'),
  });
  // Here all wanted grants can be converted, so the change gets as far as the owner, whose ID came
  // back empty.
  expect(await session.api.putBucketAcl({ ...later, acl: { grants: [ours] }, seen: unknown })).toEqual({
    success: false,
    code: 'Error',
    error: 'Unable to retrieve bucket owner information.',
  });
  expect(aws.requests('PutBucketAcl')).toEqual([]);
});

const nothingChosen = { code: 'Error', error: 'Either cannedAcl or grants must be provided.' };
const noBucket = { code: 'InvalidParameter_BucketName', error: 'bucketName is required.' };

// An empty name and an empty list together count as no choice. With a blank bucket name the choice
// does not matter, as the name is checked first.
test.each([
  [{ ...photos }, nothingChosen],
  [{ ...photos, acl: { cannedAcl: '', grants: [] } }, nothingChosen],
  [{ ...photos, acl: { grants: [null] } }, { code: 'InvalidParameter' }],
  [{ ...photos, acl: { grants: [grant('READ', { type: 'Group' })] } }, { code: 'InvalidParameter' }],
  [{ bucketName: ' ', acl: { cannedAcl: 'private' } }, noBucket],
  [{ bucketName: '..', acl: { cannedAcl: 'private' } }, { code: 'InvalidParameter' }],
  [undefined, noBucket],
])('%j is refused before anything is sent', async (input, failure) => {
  expect(await session.api.putBucketAcl(input as never)).toMatchObject({ success: false, ...failure });
  expect(aws.requests()).toEqual([]);
});

test('nothing is written while the owner cannot be read', async () => {
  aws.fault('GetBucketAcl', { status: 403, code: 'AccessDenied', message: 'Access Denied' });
  const denied = { success: false, code: 'AccessDenied', error: 'Access Denied' };
  expect(await session.api.getBucketAcl(photos)).toEqual(denied);
  // replaceAcl has to read the list before it writes, so the refused read becomes the answer to
  // the change.
  expect(await put({ grants: [ours] })).toEqual(denied);
  expect(aws.requests('PutBucketAcl')).toEqual([]);
});

test('a server without ACLs gets none, as it may take one for a new bucket', async () => {
  session.clients.setEndpointConfig(aws.endpoint);
  // The server answers as if ?acl had not been asked. Such a reply has neither an owner nor
  // grants, which readAcl does not take for an ACL.
  aws.fault('GetBucketAcl', { ignoreQuery: true });
  const failure = { success: false, code: 'InvalidResponse' };
  expect(await session.api.getBucketAcl(photos)).toMatchObject(failure);
  expect(await put({ cannedAcl: 'private' })).toMatchObject(failure);
  expect(aws.requests('PutBucketAcl')).toEqual([]);
});

test('a change whose answers are all lost counts once it is found', async () => {
  // The change arrives but its reply is cut off, so success can come only from reading the list
  // again.
  const lost = aws.fault('PutBucketAcl', { cutReplyAfter: 0 });
  expect(await put({ cannedAcl: 'public-read' })).toEqual({ success: true });
  expect(await put({ grants: [friends, ours] }, [ours, everybodys])).toEqual({ success: true });
  // S3 keeps the account in place of the address, so nobody can tell.
  const email = grant('READ', { type: 'AmazonCustomerByEmail', emailAddress: 'ann@example.com' });
  expect(await put({ grants: [email] }, [friends, ours])).toMatchObject({ success: false });
  // Ends the first fault, so that from here on the request is cut and not the reply.
  lost();
  aws.fault('PutBucketAcl', { cutRequestAfter: 0 });
  expect(await put({ cannedAcl: 'public-read' })).toMatchObject({ success: false });
});
