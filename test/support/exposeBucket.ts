/*
 * Opens a bucket to the public by policy and by access lists, in an order that S3 accepts.
 */
import {
  DeletePublicAccessBlockCommand,
  PutBucketAclCommand,
  PutBucketOwnershipControlsCommand,
  PutBucketPolicyCommand,
  PutObjectAclCommand,
  PutObjectCommand,
  type S3Client,
} from '@aws-sdk/client-s3';

/** Lets strangers into a bucket by everything that there is for it, and to its object "open.txt". Answers its policy. */
export async function exposeBucket(client: S3Client, Bucket: string): Promise<string> {
  // Has to go first: while the block is on, S3 can refuse public policies and access lists.
  await client.send(new DeletePublicAccessBlockCommand({ Bucket }));
  const OwnershipControls = { Rules: [{ ObjectOwnership: 'ObjectWriter' as const }] };
  // Under BucketOwnerEnforced, the default for new buckets, S3 refuses the access lists set below.
  await client.send(new PutBucketOwnershipControlsCommand({ Bucket, OwnershipControls }));
  const statement = { Effect: 'Allow', Principal: '*', Action: 's3:GetObject' };
  const Policy = JSON.stringify({
    Version: '2012-10-17',
    Statement: [{ ...statement, Resource: `arn:aws:s3:::${Bucket}/*` }],
  });
  await client.send(new PutBucketPolicyCommand({ Bucket, Policy }));
  await client.send(new PutObjectCommand({ Bucket, Key: 'open.txt', Body: 'hello' }));
  await client.send(new PutObjectAclCommand({ Bucket, Key: 'open.txt', ACL: 'public-read' }));
  await client.send(new PutBucketAclCommand({ Bucket, ACL: 'public-read-write' }));
  // The very text that was sent, for comparing with what is read later.
  return Policy;
}
