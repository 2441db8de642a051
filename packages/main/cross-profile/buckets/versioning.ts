import { type BucketVersioningStatus, PutBucketVersioningCommand } from '@aws-sdk/client-s3';
import { readVersioning } from '../../bucket-settings/index.ts';
import { replaceSetting } from '../../s3/settings/replaceSetting.ts';
import { type Bucket, bucketOf, copying } from './migratedSetting.ts';

/** Whether the bucket keeps versions. That only a second factor deletes them can be set by nobody but the account's root. */
export const copyVersioning = copying<BucketVersioningStatus>({
  read,
  async choose({ source, job }) {
    const found = await read(bucketOf(source));
    // Where versioning is suspended, each version would replace the one before.
    return found && job.options.versionMode === 'all' ? 'Enabled' : found;
  },
  async write(bucket, Status) {
    const { client, bucketName: Bucket } = bucket;
    const put = new PutBucketVersioningCommand({ Bucket, VersioningConfiguration: { Status } });
    // The first objects come soon, and S3 may need a moment.
    await replaceSetting(client, put, {
      isMade: async () => (await read(bucket)) === Status,
      told: 'versioning',
    });
  },
});

async function read({ client, bucketName }: Bucket): Promise<BucketVersioningStatus | undefined> {
  const { status } = await readVersioning(client(), bucketName);
  return status === 'Disabled' ? undefined : status;
}
