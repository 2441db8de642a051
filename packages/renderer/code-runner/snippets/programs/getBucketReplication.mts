/*
 * Prints the role and the rules by which a bucket is replicated, and returns the configuration, or
 * null where S3 has none.
 */
import { GetBucketReplicationCommand, S3Client } from '@aws-sdk/client-s3';

const s3Client = new S3Client({ region: '<region>' });

async function getReplication(bucketName: string) {
  try {
    const response = await s3Client.send(new GetBucketReplicationCommand({ Bucket: bucketName }));
    const configuration = response.ReplicationConfiguration;
    console.log('Role:', configuration?.Role);
    // Without a configuration or rules the loop has no rounds.
    for (const rule of configuration?.Rules || []) {
      console.log(`Rule ${rule.ID}: ${rule.Status} -> ${rule.Destination?.Bucket}`);
    }
    return configuration;
  } catch (error) {
    // An ordinary answer for such a bucket; other errors go to the caller.
    if (error instanceof Error && error.name === 'ReplicationConfigurationNotFoundError') {
      console.log('No replication configured');
      return null;
    }
    throw error;
  }
}

await getReplication('<bucketName>');
