/**
 * Deletes one object by its key. For several, deleteObjects calls deleteObject once per key, so
 * each has its own request and its own log lines.
 */
const s3Client = new S3Client({ region: '<region>' });

async function deleteObject(bucketName: string, objectKey: string) {
  console.log(`Starting deleteObject for ${bucketName}/${objectKey}`);
  try {
    const command = new DeleteObjectCommand({
      Bucket: bucketName,
      Key: objectKey,
    });
    console.log('Sending DeleteObjectCommand...');
    const response = await s3Client.send(command);
    console.log('Object deleted successfully');
    return response;
  } catch (error) {
    console.error('Error deleting object:', error);
    throw error;
  }
}

// Delete multiple objects
async function deleteObjects(bucketName: string, objectKeys: string[]) {
  console.log(`Starting deleteObjects for ${objectKeys.length} objects in ${bucketName}`);
  try {
    // The requests start together, not in turn. The first failure rejects the whole, while
    // requests already sent go on; an empty list resolves at once.
    await Promise.all(objectKeys.map((key) => deleteObject(bucketName, key)));
    console.log(`Deleted ${objectKeys.length} objects`);
  } catch (error) {
    console.error('Error deleting objects:', error);
    throw error;
  }
}

// Usage
await deleteObject('<bucketName>', '<objectKey>');
