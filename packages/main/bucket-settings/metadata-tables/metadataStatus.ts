/*
 * Turns S3's nested answer about metadata tables into the flat status from which metadataQueries
 * builds its queries. An absent configuration or table is no failure here.
 */
import type { GetBucketMetadataConfigurationCommandOutput } from '@aws-sdk/client-s3';
import type { MetadataTable, S3MetadataStatus } from '@corvane/bridge/bucket-settings/metadataTables.ts';

/** What S3 tells of a table. */
interface TableResult {
  TableName?: string | undefined;
  TableArn?: string | undefined;
  TableStatus?: string | undefined;
  Error?: { ErrorCode?: string | undefined; ErrorMessage?: string | undefined } | undefined;
}

/** How the tables of a bucket stand, from S3's answer. */
export function metadataStatus({
  GetBucketMetadataConfigurationResult: result,
}: Pick<
  GetBucketMetadataConfigurationCommandOutput,
  'GetBucketMetadataConfigurationResult'
>): S3MetadataStatus {
  const found = result?.MetadataConfigurationResult;
  // An answer without a configuration counts as a bucket that has no tables.
  if (!found) return { configured: false };
  const {
    DestinationResult: destination,
    InventoryTableConfigurationResult: inventory,
    JournalTableConfigurationResult: journal,
    AnnotationTableConfigurationResult: annotations,
  } = found;
  // A table that S3 leaves out stays undefined, and metadataQueries then makes no query over it.
  return {
    configured: true,
    destinationType: destination?.TableBucketType,
    tableBucketArn: destination?.TableBucketArn,
    namespace: destination?.TableNamespace,
    inventoryTable: inventory && { ...tableOf(inventory), state: inventory.ConfigurationState },
    journalTable: journal && tableOf(journal),
    annotationTable: annotations && {
      ...tableOf(annotations),
      state: annotations.ConfigurationState,
      role: annotations.Role,
    },
  };
}

function tableOf({ TableName, TableArn, TableStatus, Error: error }: TableResult): MetadataTable {
  // Leaves out whichever part is missing: Late and Wait give "Late: Wait", Late alone gives
  // "Late", and neither gives '', which becomes undefined below.
  const reasons = [error?.ErrorCode, error?.ErrorMessage].filter(Boolean);
  return { name: TableName, arn: TableArn, status: TableStatus, error: reasons.join(': ') || undefined };
}
