/*
 * Tests the search for a bucket's Region with the real S3 client against a local server. The
 * buckets home and far are created there, while old exists only as a prepared answer. The last
 * test adds a fault to the shared server, so it has to stay behind the others.
 */
import { CreateBucketCommand } from '@aws-sdk/client-s3';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { type LocalAws, startLocalAws } from '../../../../test/aws/index.ts';
import { resolveBucketRegionForDrive } from './bucketRegionForDrive.ts';

let aws: LocalAws;
beforeAll(async () => {
  const oldName =
    '<LocationConstraint xmlns="http://s3.amazonaws.com/doc/2006-03-01/">EU</LocationConstraint>';
  const old = {
    match: { bucket: 'old', operation: 'GetBucketLocation' },
    // Makes a new Response for each request, because a body can be read only once.
    reply: () => new Response(oldName),
  };
  aws = await startLocalAws({ answers: [old] });
  const client = aws.client();
  await client.send(new CreateBucketCommand({ Bucket: 'home' }));
  const CreateBucketConfiguration = { LocationConstraint: 'eu-west-2' } as const;
  await client.send(new CreateBucketCommand({ Bucket: 'far', CreateBucketConfiguration }));
});
afterAll(() => aws.stop());

const regionOf = (bucket: string) => {
  // Following redirects is off, so that the client does not go to another Region by itself and
  // hide the work of the tested code.
  const client = aws.client({ endpoint: aws.endpoint, followRegionRedirects: false });
  return resolveBucketRegionForDrive({ getClient: () => client, getCurrentRegion: () => null }, bucket);
};

it.each([
  ['home', 'us-east-1'],
  ['old', 'eu-west-1'],
  ['far', 'eu-west-2'],
])('finds the Region of the bucket %s', async (bucket, region) => {
  expect(await regionOf(bucket)).toBe(region);
});

it('finds it also when the location is secret, and otherwise tells why not', async () => {
  aws.fault('GetBucketLocation', { status: 403, code: 'AccessDenied', message: 'You may not know.' });
  expect(await regionOf('far')).toBe('eu-west-2');
  // The HEAD request finds no Region here either, so the first error must come through, not that
  // of the HEAD.
  await expect(regionOf('missing')).rejects.toThrow('You may not know.');
});
