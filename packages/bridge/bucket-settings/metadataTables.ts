import { request } from '../declare.ts';
import type { Answer } from '../failure.ts';

/** A table that AWS keeps about a bucket. */
export interface MetadataTable {
  name?: string | undefined;
  arn?: string | undefined;
  status?: string | undefined;
  error?: string | undefined;
}

/** How the tables of S3 Metadata stand for a bucket. */
export interface S3MetadataStatus {
  configured: boolean;
  destinationType?: string | undefined;
  tableBucketArn?: string | undefined;
  namespace?: string | undefined;
  inventoryTable?: (MetadataTable & { state?: string | undefined }) | undefined;
  journalTable?: MetadataTable | undefined;
  annotationTable?: (MetadataTable & { state?: string | undefined; role?: string | undefined }) | undefined;
}

/** Ready queries for Athena, over the tables that there are. */
export interface S3MetadataQueries {
  query?: string | undefined;
  annotationQuery?: string | undefined;
  annotationJournalQuery?: string | undefined;
}

export interface S3MetadataReport extends S3MetadataQueries {
  status: S3MetadataStatus;
  /** The change was made, but how the tables stand now could not be read. */
  warning?: string | undefined;
}

type Reply = Answer<S3MetadataReport>;

export const metadataTableRequests = {
  /** With `annotationKey`, the queries for annotations ask for this object alone. */
  getS3MetadataStatus: request<{ bucketName: string; annotationKey?: string | undefined }, Reply>(
    'getS3MetadataStatus',
    'reads',
  ),
  enableS3Metadata: request<
    {
      bucketName: string;
      confirm: boolean;
      annotationTable?: { roleArn?: string | undefined } | undefined;
    },
    Reply
  >('enableS3Metadata', 'changes'),
  updateS3MetadataAnnotationTable: request<
    { bucketName: string; confirm: boolean; enabled: boolean; roleArn?: string | undefined },
    Reply
  >('updateS3MetadataAnnotationTable', 'changes'),
};
