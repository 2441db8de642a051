/*
 * Sets two lifecycle rules on a bucket: one moves objects to cheaper storage and later deletes
 * them, the other clears unfinished uploads.
 */
import { PutBucketLifecycleConfigurationCommand, S3Client } from '@aws-sdk/client-s3';

const s3Client = new S3Client({ region: '<region>' });

// Replaces all lifecycle rules of the bucket. These delete each object after a year
async function setLifecycleRules(bucketName: string) {
  // Days count from the creation of an object, so they have to rise: 30, then 90, then 365. Parts
  // of an upload that was never completed go after 7.
  const command = new PutBucketLifecycleConfigurationCommand({
    Bucket: bucketName,
    LifecycleConfiguration: {
      Rules: [
        {
          ID: 'MoveToInfrequentAccess',
          Status: 'Enabled',
          Filter: { Prefix: '' },
          Transitions: [
            { Days: 30, StorageClass: 'STANDARD_IA' },
            { Days: 90, StorageClass: 'GLACIER' },
          ],
          Expiration: { Days: 365 },
        },
        {
          ID: 'CleanupIncompleteUploads',
          Status: 'Enabled',
          Filter: { Prefix: '' },
          AbortIncompleteMultipartUpload: { DaysAfterInitiation: 7 },
        },
      ],
    },
  });
  await s3Client.send(command);
  // S3 has accepted the rules by now, but applies them later in the background.
  console.log('Lifecycle rules applied successfully');
}

await setLifecycleRules('<bucketName>');
