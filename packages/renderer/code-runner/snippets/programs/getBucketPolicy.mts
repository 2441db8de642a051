/**
 * Fetches the policy of a bucket, prints it and returns it as an object, or null if there is none.
 */
const s3Client = new S3Client({ region: '<region>' });

async function getBucketPolicy(bucketName: string) {
  try {
    const response = await s3Client.send(new GetBucketPolicyCommand({ Bucket: bucketName }));

    // Policy is returned as a JSON string
    if (response.Policy) {
      // Parsed and written again to print it with an indent of two.
      const policy = JSON.parse(response.Policy);
      console.log('Bucket Policy:', JSON.stringify(policy, null, 2));
      return policy;
    }
    console.log('No policy found for bucket');
    return null;
  } catch (error) {
    // S3 reports a bucket without a policy as an error, which becomes null here.
    if (error instanceof Error && error.name === 'NoSuchBucketPolicy') {
      console.log('No policy exists for this bucket');
      return null;
    }
    console.error('Error getting bucket policy:', error);
    throw error;
  }
}

// Usage
await getBucketPolicy('<bucketName>');
