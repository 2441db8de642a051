import {
  type AnnotationTableConfiguration,
  CreateBucketMetadataConfigurationCommand,
  GetBucketMetadataConfigurationCommand,
  type S3Client,
  UpdateBucketMetadataAnnotationTableConfigurationCommand,
} from '@aws-sdk/client-s3';
import type { S3MetadataReport, S3MetadataStatus } from '@corvane/bridge/bucket-settings/metadataTables.ts';
import { hasCode, isMissing } from '../../errors/awsErrors.ts';
import { failureOf } from '../../requests/answer.ts';
import { sendOrFind } from '../../s3/settings/sendOrFind.ts';
import { metadataQueries } from './metadataQueries.ts';
import { metadataStatus } from './metadataStatus.ts';

/** Whether S3 says that a bucket has no tables, and not that there is no such bucket. */
export function hasNoTables(error: unknown): boolean {
  return isMissing(error) && !hasCode(error, 'NoSuchBucket');
}

/** How the tables of a bucket stand. A bucket without any fails. */
export async function readMetadataStatus(client: S3Client, bucketName: string): Promise<S3MetadataStatus> {
  return metadataStatus(await client.send(new GetBucketMetadataConfigurationCommand({ Bucket: bucketName })));
}

/** Lets AWS keep tables about a bucket: of its objects and, for 30 days, of their changes. */
export async function createTables(
  client: () => S3Client,
  bucketName: string,
  annotationTable?: AnnotationTableConfiguration,
): Promise<S3MetadataReport> {
  const command = new CreateBucketMetadataConfigurationCommand({
    Bucket: bucketName,
    MetadataConfiguration: {
      JournalTableConfiguration: { RecordExpiration: { Expiration: 'ENABLED', Days: 30 } },
      InventoryTableConfiguration: { ConfigurationState: 'ENABLED' },
      AnnotationTableConfiguration: annotationTable,
    },
  });
  return await change(client, bucketName, () => client().send(command), annotationTable);
}

/** Switches the table of annotations on or off. */
export async function changeAnnotationTable(
  client: () => S3Client,
  bucketName: string,
  annotationTable: AnnotationTableConfiguration,
): Promise<S3MetadataReport> {
  const command = new UpdateBucketMetadataAnnotationTableConfigurationCommand({
    Bucket: bucketName,
    AnnotationTableConfiguration: annotationTable,
  });
  return await change(client, bucketName, () => client().send(command), annotationTable);
}

/** Once S3 has taken a change, it costs money: that the look afterwards failed is then no failure. */
async function change(
  client: () => S3Client,
  bucketName: string,
  send: () => Promise<unknown>,
  wanted?: AnnotationTableConfiguration,
): Promise<S3MetadataReport> {
  const read = () => readMetadataStatus(client(), bucketName);
  await sendOrFind(send, async () => isAsWanted(await read(), wanted));
  try {
    const status = await read();
    return { status, ...metadataQueries(status) };
  } catch (error) {
    const { error: reason } = failureOf(error, 'Unknown error');
    const warning = `S3 has made the change, but how the tables stand now could not be read: ${reason}`;
    return { status: { configured: true }, warning };
  }
}

function isAsWanted(
  { configured, annotationTable }: S3MetadataStatus,
  wanted?: AnnotationTableConfiguration,
): boolean {
  if (!wanted) return configured;
  const hasRole = !wanted.Role || annotationTable?.role === wanted.Role;
  return annotationTable?.state === wanted.ConfigurationState && hasRole;
}
