import { type ReadOptions, useChange, useRead } from '../../requests/index.ts';

interface Bucket {
  bucketName: string;
}

const touches = ({ bucketName }: Bucket) => [['metadataTables', bucketName]];

/** How the tables that AWS keeps about a bucket stand. */
export function useMetadataTables(bucketName: string, options: ReadOptions = { staleTime: 0 }) {
  return useRead({
    key: ['metadataTables', bucketName],
    request: () => api.getS3MetadataStatus({ bucketName }),
    reason: 'Could not read S3 Metadata status',
    select: ({ status }) => status,
    ...options,
  });
}

/** Has AWS keep them from now on. The user has agreed to what that costs. */
export function useEnableMetadata() {
  return useChange({
    request: ({ bucketName }: Bucket) => api.enableS3Metadata({ bucketName, confirm: true }),
    reason: 'Could not enable S3 Metadata',
    touches,
  });
}

/** Has AWS keep the table of annotations, too, or no longer. The user has agreed. */
export function useSwitchAnnotationTable() {
  return useChange({
    request: (table: Bucket & { enabled: boolean }) =>
      api.updateS3MetadataAnnotationTable({ ...table, confirm: true }),
    reason: 'Could not change the annotation table',
    touches,
  });
}
