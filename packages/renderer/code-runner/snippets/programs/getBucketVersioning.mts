/**
 * Prints and returns whether a bucket keeps versions of its objects.
 */
const s3Client = new S3Client({ region: '<region>' });

async function getBucketVersioning(bucketName: string) {
  const response = await s3Client.send(new GetBucketVersioningCommand({ Bucket: bucketName }));
  // S3 omits the status if versioning was never set.
  console.log('Versioning Status:', response.Status || 'Disabled');
  console.log('MFA Delete:', response.MFADelete || 'Disabled');
  return response;
}

await getBucketVersioning('<bucketName>');
