import type { S3Client } from '@aws-sdk/client-s3';

/** The AWS accounts that buckets are to belong to: S3 refuses a request that reaches somebody else's. */
export interface ExpectedOwners {
  expectedBucketOwner?: string | undefined;
  /** Of the bucket that objects are copied from. */
  expectedSourceOwner?: string | undefined;
}

/** Sends the owners along with each request of a client. */
export function expectOwners(
  client: S3Client,
  { expectedBucketOwner, expectedSourceOwner }: ExpectedOwners,
): S3Client {
  const owners = {
    ...(expectedBucketOwner && { ExpectedBucketOwner: expectedBucketOwner }),
    // Only copies have it; the client leaves it out of all other requests.
    ...(expectedSourceOwner && { ExpectedSourceBucketOwner: expectedSourceOwner }),
  };
  client.middlewareStack.add((next) => (args) => next({ ...args, input: { ...args.input, ...owners } }), {
    name: 'corvaneExpectOwners',
    step: 'initialize',
    priority: 'high',
  });
  return client;
}
