/**
 * Has S3 copy one object to another bucket or key, without its content passing through this
 * program.
 */
const s3Client = new S3Client({ region: '<region>' });

async function copyObject(sourceBucket: string, sourceKey: string, destBucket: string, destKey: string) {
  try {
    // The source is one string of bucket and key, so the key is encoded: a b/c becomes a%20b%2Fc.
    const command = new CopyObjectCommand({
      Bucket: destBucket,
      Key: destKey,
      CopySource: `${sourceBucket}/${encodeURIComponent(sourceKey)}`,
    });
    const response = await s3Client.send(command);
    console.log('Object copied successfully:', response.CopyObjectResult);
    return response;
  } catch (error) {
    console.error('Error copying object:', error);
    throw error;
  }
}

// Usage
await copyObject('<sourceBucket>', '<sourceKey>', '<destBucket>', '<destKey>');
