/**
 * Adds one statement to the policy of a bucket. The current policy is read first, the statement is
 * put into it, and the whole is written back, because S3 stores a policy as one document.
 */
const s3Client = new S3Client({ region: '<region>' });

async function putBucketPolicy(bucketName: string, policy: string) {
  try {
    // Validate JSON
    JSON.parse(policy);
    await s3Client.send(new PutBucketPolicyCommand({ Bucket: bucketName, Policy: policy }));
    console.log('Bucket policy updated successfully');
  } catch (error) {
    // This is the refusal by S3. Text that is no JSON fails earlier, in JSON.parse, and is
    // reported by the other branch.
    if (error instanceof Error && error.name === 'MalformedPolicy') {
      console.error('Invalid policy JSON:', error.message);
    } else {
      console.error('Error updating bucket policy:', error);
    }
    throw error;
  }
}

// A new policy replaces the old one, so it has to begin with that
async function getCurrentPolicy(bucketName: string) {
  try {
    const response = await s3Client.send(new GetBucketPolicyCommand({ Bucket: bucketName }));
    return JSON.parse(response.Policy || '{}');
  } catch (error) {
    // A bucket without a policy starts from one that has a version and no statements.
    if (error instanceof Error && error.name === 'NoSuchBucketPolicy') return { Version: '2012-10-17' };
    console.error('Error getting bucket policy:', error);
    throw error;
  }
}

// Usage
// This statement refuses outdated encryption, and gives nobody a right
const statement = {
  Sid: 'DenyOutdatedTls',
  Effect: 'Deny',
  Principal: '*',
  Action: 's3:*',
  Resource: ['<bucketArn>', '<objectsArn>'],
  Condition: { NumericLessThan: { 's3:TlsVersion': '1.2' } },
};
const current = await getCurrentPolicy('<bucketName>');
/**
 * Statement may be one object, a list or absent, and flat makes a list of each. A statement with
 * the same Sid is dropped, so a second run replaces it and does not add a copy.
 */
const others = [current.Statement || []].flat().filter(({ Sid }) => Sid !== statement.Sid);
const policy = JSON.stringify({ ...current, Statement: [...others, statement] }, null, 2);
await putBucketPolicy('<bucketName>', policy);
