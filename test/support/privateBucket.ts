import {
  CreateBucketCommand,
  type CreateBucketCommandInput,
  PutBucketPolicyCommand,
  PutPublicAccessBlockCommand,
  type S3Client,
} from '@aws-sdk/client-s3';

/** Blocks everybody who is not let in by name. */
export const allBlocked = {
  BlockPublicAcls: true,
  IgnorePublicAcls: true,
  BlockPublicPolicy: true,
  RestrictPublicBuckets: true,
};

/** Makes a private bucket into which another account may look. The returned statement of its policy says so. */
export async function createPrivateBucket(client: S3Client, input: CreateBucketCommandInput) {
  const { Bucket } = input;
  const partner = {
    Sid: 'Partner',
    Effect: 'Allow',
    Principal: { AWS: 'arn:aws:iam::222222222222:root' },
    Action: 's3:ListBucket',
    Resource: `arn:aws:s3:::${Bucket}`,
  };
  await client.send(new CreateBucketCommand(input));
  const Policy = JSON.stringify({ Version: '2012-10-17', Statement: [partner] });
  await client.send(new PutBucketPolicyCommand({ Bucket, Policy }));
  await client.send(new PutPublicAccessBlockCommand({ Bucket, PublicAccessBlockConfiguration: allBlocked }));
  return partner;
}
