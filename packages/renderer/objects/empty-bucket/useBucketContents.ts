import { useBucketContentsCount, useBucketVersioning } from '../../bucket-settings/index.ts';
import { useFileCount } from '../delete/useFileCount.ts';
import { useUnfinishedUploadCount } from './useUnfinishedUploadCount.ts';

/** What goes with a bucket's objects, as far as that is known. */
export interface BucketContents {
  /** Their number in words. */
  files?: string | undefined;
  /** Absent where the bucket keeps no versions. */
  versioning?: 'Enabled' | 'Suspended' | undefined;
  /** Only when all versions were counted. */
  versions?: { versions: number; deleteMarkers: number } | undefined;
  uploads?: { count: number; more: boolean } | undefined;
}

/** Looks into a bucket that may be emptied, and adds up what there is to delete. */
export function useBucketContents(
  bucketName: string,
  enabled: boolean,
): BucketContents & { total: number | undefined } {
  const status = useBucketVersioning(bucketName, { enabled });
  const versioning = status.isSuccess && status.data.status !== 'Disabled' ? status.data.status : undefined;
  const count = useBucketContentsCount(bucketName, { enabled: enabled && versioning !== undefined });
  const uploads = useUnfinishedUploadCount(bucketName, { enabled });
  const files = useFileCount(bucketName, [''], { enabled });
  const versions = count.isSuccess && count.data.complete ? count.data : undefined;
  return {
    files: files.isSuccess ? files.data : undefined,
    versioning,
    versions,
    uploads: uploads.isSuccess ? uploads.data : undefined,
    total: versions && versions.versions + versions.deleteMarkers,
  };
}
