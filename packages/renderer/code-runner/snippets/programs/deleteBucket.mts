/**
 * Deletes a bucket, which S3 refuses while there are objects in it. emptyBucket is a separate step
 * that has to finish before deleteBucket is called.
 */
const s3Client = new S3Client({ region: '<region>' });

async function deleteBucket(bucketName: string) {
  try {
    // Note: Bucket must be empty before deletion
    const command = new DeleteBucketCommand({ Bucket: bucketName });
    const response = await s3Client.send(command);
    console.log('Bucket deleted successfully');
    return response;
  } catch (error) {
    // Only the message differs: in both cases the error is thrown on, so the program fails.
    if (error instanceof Error && error.name === 'BucketNotEmpty') {
      console.error('Bucket is not empty. Delete all objects first.');
    } else {
      console.error('Error deleting bucket:', error);
    }
    throw error;
  }
}

// Helper function to empty bucket before deletion
async function emptyBucket(bucketName: string) {
  try {
    // S3 leaves Contents out when nothing is found, and the default makes that zero rounds of the
    // loop.
    const { Contents = [] } = await s3Client.send(new ListObjectsV2Command({ Bucket: bucketName }));
    for (const { Key } of Contents) {
      if (Key) await s3Client.send(new DeleteObjectCommand({ Bucket: bucketName, Key }));
    }
    console.log(`Deleted ${Contents.length} objects from bucket`);
  } catch (error) {
    console.error('Error emptying bucket:', error);
    throw error;
  }
}

// Usage
// await emptyBucket('<bucketName>'); // Optional: empty bucket first
await deleteBucket('<bucketName>');
