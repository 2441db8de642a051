// Configure the S3 client
const s3Client = new S3Client({ region: '<region>' });

/**
 * Without a prefix the listing covers the whole bucket. The log shows an undefined and an empty
 * prefix alike.
 */
async function listBucketObjects(bucketName: string, prefix?: string) {
  console.log(`Starting listBucketObjects for bucket: ${bucketName}, prefix: ${prefix || '(none)'}`);
  try {
    // One request is made, so the result holds at most 1000 objects, in the order that S3 gives
    // them.
    const command = new ListObjectsV2Command({
      Bucket: bucketName,
      Prefix: prefix,
      MaxKeys: 1000,
    });
    console.log('Sending ListObjectsV2Command...');
    const response = await s3Client.send(command);
    console.log('Successfully received response from S3.');

    // Process the objects
    const objects = response.Contents || [];
    // This counts the objects of this response, and is 0 when Contents is absent.
    console.log(`Found ${objects.length} objects.`);
    for (const object of objects) {
      console.log(`Key: ${object.Key}, Size: ${object.Size}, LastModified: ${object.LastModified}`);
    }
    return objects;
  } catch (error) {
    console.error('Error listing objects:', error);
    throw error;
  }
}

// Usage
await listBucketObjects('<bucketName>', '<prefix>');
