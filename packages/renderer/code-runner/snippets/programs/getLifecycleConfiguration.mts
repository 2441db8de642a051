/*
 * Prints the lifecycle rules of a bucket with their transitions and returns them; errors of the
 * request go straight to the caller.
 */
import { GetBucketLifecycleConfigurationCommand, S3Client } from '@aws-sdk/client-s3';

const s3Client = new S3Client({ region: '<region>' });

async function getLifecycleRules(bucketName: string) {
  const command = new GetBucketLifecycleConfigurationCommand({ Bucket: bucketName });
  const { Rules = [] } = await s3Client.send(command);
  for (const rule of Rules) {
    console.log(`Rule: ${rule.ID} (${rule.Status})`);
    // A rule that just expires objects has no transitions.
    for (const transition of rule.Transitions || []) {
      console.log(`  Transition after ${transition.Days} days -> ${transition.StorageClass}`);
    }
  }
  return Rules;
}

await getLifecycleRules('<bucketName>');
