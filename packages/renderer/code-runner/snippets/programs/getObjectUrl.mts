/**
 * Makes a link that lets whoever holds it download one object until it expires.
 */
const s3Client = new S3Client({ region: '<region>' });

/**
 * The time is in seconds, and S3 accepts at most a week, which is 604800.
 */
async function getPresignedUrl(bucketName: string, objectKey: string, expiresIn = 3600) {
  console.log(`Generating presigned URL for ${bucketName}/${objectKey} (expires in ${expiresIn}s)`);
  try {
    // Not sent: it describes the request that gets signed.
    const command = new GetObjectCommand({
      Bucket: bucketName,
      Key: objectKey,
    });

    // Generate presigned URL
    const url = await getSignedUrl(s3Client, command, { expiresIn });
    console.log('Presigned URL generated successfully:');
    console.log(url);
    return url;
  } catch (error) {
    console.error('Error generating presigned URL:', error);
    throw error;
  }
}

// Usage
const url = await getPresignedUrl('<bucketName>', '<objectKey>', 3600);
// URL valid for 1 hour
