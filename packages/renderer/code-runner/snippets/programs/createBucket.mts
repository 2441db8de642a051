/*
 * Creates a bucket in a region and treats one that the account already owns as success.
 */
import type { BucketLocationConstraint } from '@aws-sdk/client-s3';

const s3Client = new S3Client({ region: '<region>' });

async function createBucket(bucketName: string, region = '<region>') {
  try {
    // For us-east-1 the spread of false adds nothing, because S3 refuses that name as a
    // constraint. With eu-west-1 the configuration is sent.
    const command = new CreateBucketCommand({
      Bucket: bucketName,
      // Only specify LocationConstraint for regions other than us-east-1
      ...(region !== 'us-east-1' && {
        CreateBucketConfiguration: { LocationConstraint: region as BucketLocationConstraint },
      }),
    });
    const response = await s3Client.send(command);
    console.log('Bucket created successfully:', response.Location);
    return response;
  } catch (error) {
    // A repeated run ends here, and the caller gets undefined instead of a response.
    if (error instanceof Error && error.name === 'BucketAlreadyOwnedByYou') {
      console.log('Bucket already exists');
      return;
    }
    console.error('Error creating bucket:', error);
    throw error;
  }
}

// Usage
await createBucket('<bucketName>');
