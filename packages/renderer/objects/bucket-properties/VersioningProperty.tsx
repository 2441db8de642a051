/*
 * Reads a bucket's versioning and shows its status as a pill. ReadProperty deals with loading, a
 * refused read and servers that do not have versioning.
 */
import { ReadProperty, useBucketVersioning, VersioningPill } from '../../bucket-settings/index.ts';

/** Whether a bucket keeps the versions of its objects. */
export function VersioningProperty({ bucketName }: { bucketName: string }) {
  const reading = useBucketVersioning(bucketName);
  return (
    <ReadProperty
      label="Versioning"
      what="versioning"
      permission="s3:GetBucketVersioning"
      capability="versioning"
      reading={reading}
    >
      {({ status }) => <VersioningPill status={status} />}
    </ReadProperty>
  );
}
