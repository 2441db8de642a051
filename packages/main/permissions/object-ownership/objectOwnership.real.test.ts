/*
 * Runs the Object Ownership requests of a test session against a local AWS that is started once
 * for the file. Tests set the bucket's state through choose and read it back through readRules,
 * both of which use the client of aws itself, while the calls under test go through session.api.
 * The "later" bucket has canned replies in place of stored state. Faults put on aws stand for lost
 * replies, refusals and servers that lack the feature.
 */
import {
  GetBucketOwnershipControlsCommand,
  type ObjectOwnership,
  PutBucketOwnershipControlsCommand,
} from '@aws-sdk/client-s3';
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { Fault } from '../../../../test/aws/faults.ts';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { TestPermissions } from '../testPermissions.ts';

const photos = { bucketName: 'photos' };
const confirmed = { ...photos, confirm: true };
/**
 * The message ends in a full stop on purpose: the expected error further down has just one stop
 * before the added sentence.
 */
const denied = { status: 403, code: 'AccessDenied', message: 'Access Denied.' };
const objectWriter = { success: true, ownership: 'ObjectWriter' };
let session: TestPermissions;

/** What was written to the bucket "later", for which S3 knows more than one rule. */
let written = '';
const enforced = '<Rule><ObjectOwnership>BucketOwnerEnforced</ObjectOwnership></Rule>';
const another = '<Rule><ObjectOwnership>ObjectWriter</ObjectOwnership></Rule>';

const aws = await startAwsForTests({
  bucket: { Bucket: 'photos' },
  answers: [
    {
      match: { bucket: 'later' },
      // Every request to "later" gets the same two rules and overwrites written, so the PUT has to
      // be the last request for its body to be found there.
      reply: (_, body) => {
        written = body;
        return new Response(`<OwnershipControls>${enforced}${another}</OwnershipControls>`);
      },
    },
  ],
});
beforeEach(() => {
  session = new TestPermissions(aws.credentials);
});
afterEach(() => session[Symbol.dispose]());

/**
 * Not counted by aws.requests: the first test calls this twice and still expects an empty list of
 * PUTs.
 */
const choose = (ObjectOwnership: ObjectOwnership) =>
  aws.client().send(
    new PutBucketOwnershipControlsCommand({
      Bucket: 'photos',
      OwnershipControls: { Rules: [{ ObjectOwnership }] },
    }),
  );
const readRules = async () => {
  const reply = await aws.client().send(new GetBucketOwnershipControlsCommand({ Bucket: 'photos' }));
  return reply.OwnershipControls?.Rules;
};

test('ACLs get an effect where they have none, and nothing else is written', async () => {
  // With undefined nothing is chosen, so the first round covers a bucket without ownership
  // controls, which reads as ObjectWriter.
  for (const ownership of [undefined, 'ObjectWriter', 'BucketOwnerPreferred'] as const) {
    if (ownership) await choose(ownership);
    const found = { success: true, ownership: ownership ?? 'ObjectWriter' };
    expect(await session.api.getBucketOwnershipControls(photos)).toEqual(found);
    expect(await session.api.enableBucketAcls(confirmed)).toEqual(found);
  }
  expect(aws.requests('PutBucketOwnershipControls')).toEqual([]);

  await choose('BucketOwnerEnforced');
  const enabled = { success: true, ownership: 'BucketOwnerPreferred' };
  expect(await session.api.enableBucketAcls(confirmed)).toEqual(enabled);
  expect(await readRules()).toEqual([{ ObjectOwnership: 'BucketOwnerPreferred' }]);
  // The one PUT is the change from BucketOwnerEnforced; the three rounds before it added none.
  expect(aws.requests({ method: 'PUT' })).toHaveLength(1);

  await choose('BucketOwnerEnforced');
  // The server takes the change but its reply is lost, so success depends on reading the bucket
  // again and finding BucketOwnerPreferred.
  aws.fault('PutBucketOwnershipControls', { cutReplyAfter: 0 });
  expect(await session.api.enableBucketAcls(confirmed)).toEqual(enabled);
});

test('rules that S3 does not have yet would stay', async () => {
  expect(await session.api.enableBucketAcls({ bucketName: 'later', confirm: true })).toMatchObject({
    ownership: 'BucketOwnerPreferred',
  });
  // Only the first rule turns from BucketOwnerEnforced to BucketOwnerPreferred; the second follows
  // it unchanged and in its old place.
  expect(written).toContain(`${enforced.replace('Enforced', 'Preferred')}${another}`);
});

// The string 'true' is no confirmation, a capital letter makes the name invalid, and the suffix
// --x-s3 marks a directory bucket.
test.each([
  [{ ...photos, confirm: 'true' }, 'ConfirmationRequired', /^Acknowledge that existing ACL grants/],
  [{ bucketName: 'Photos', confirm: true }, 'InvalidParameter', /^A valid bucket name is required\.$/],
  [{ bucketName: 'a--x-s3', confirm: true }, 'InvalidParameter', /^Directory buckets do not support ACLs\.$/],
  [undefined, 'InvalidParameter', /^A valid bucket name is required\.$/],
])('%j is refused before anything is sent', async (input, code, error) => {
  const failure = { success: false, code, error: expect.stringMatching(error) };
  expect(await session.api.enableBucketAcls(input as never)).toEqual(failure);
  expect(aws.requests()).toEqual([]);
});

test('who lacks a right reads which one, and nothing is written', async () => {
  await choose('BucketOwnerEnforced');
  aws.fault('GetBucketOwnershipControls', denied);
  const failure = {
    success: false,
    code: 'AccessDenied',
    error:
      'Access Denied. Object Ownership requires s3:GetBucketOwnershipControls to view and s3:PutBucketOwnershipControls to enable ACLs.',
  };
  expect(await session.api.getBucketOwnershipControls(photos)).toEqual(failure);
  // Enabling reads the ownership first, so it fails with the same text as the plain read and never
  // gets to its PUT.
  expect(await session.api.enableBucketAcls(confirmed)).toEqual(failure);
  expect(aws.requests('PutBucketOwnershipControls')).toEqual([]);
});

test.each<[string, Fault, object, object]>([
  ['"not implemented"', { status: 501, code: 'NotImplemented' }, objectWriter, { code: 'NotImplemented' }],
  ['a list of objects', { ignoreQuery: true }, objectWriter, { code: 'Error' }],
  ['a refusal', denied, { code: 'AccessDenied' }, { code: 'AccessDenied' }],
])('%s tells of a server that it knows no ownership, but not of AWS', async (_, fault, ofServer, ofAws) => {
  // The fault stays for both reads: the first is made as to AWS, the second after the endpoint is
  // set, though the same local server answers.
  aws.fault('GetBucketOwnershipControls', fault);
  expect(await session.api.getBucketOwnershipControls(photos)).toMatchObject(ofAws);
  session.clients.setEndpointConfig(aws.endpoint);
  expect(await session.api.getBucketOwnershipControls(photos)).toMatchObject(ofServer);
});
