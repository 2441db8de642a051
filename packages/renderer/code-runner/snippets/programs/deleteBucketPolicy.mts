/**
 * Removes the policy of a bucket; the program also ends well if there was none.
 */
const s3Client = new S3Client({ region: '<region>' });

async function deleteBucketPolicy(bucketName: string) {
  try {
    await s3Client.send(new DeleteBucketPolicyCommand({ Bucket: bucketName }));
    console.log('Bucket policy deleted successfully');
  } catch (error) {
    // The wanted state is already reached, so this error is not passed on.
    if (error instanceof Error && error.name === 'NoSuchBucketPolicy') {
      console.log('No policy exists for this bucket (already deleted)');
      return;
    }
    console.error('Error deleting bucket policy:', error);
    throw error;
  }
}

// Usage
await deleteBucketPolicy('<bucketName>');
