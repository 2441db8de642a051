import { SettingReading } from '../../bucket-settings/index.ts';
import type { ReadingProps } from '../editing/readSetting.ts';
import { ObjectOwnershipGate } from '../object-ownership/ObjectOwnershipGate.tsx';
import type { ReadAcl } from './useAclEditor.ts';
import { useGetBucketAcl } from './useGetBucketAcl.ts';

/** Shows the ACL of a bucket once that was read and has an effect, or why it has none or could not be read. */
export function AclReading({ bucketName, children }: ReadingProps<ReadAcl>) {
  const reading = useGetBucketAcl(bucketName);
  return (
    <ObjectOwnershipGate bucketName={bucketName}>
      <SettingReading
        reading={reading}
        what="ACL"
        permission="s3:GetBucketAcl"
        capability="acl"
        loadingText="Loading ACL..."
      >
        {(data) => children({ bucketName, data, refetch: reading.refetch })}
      </SettingReading>
    </ObjectOwnershipGate>
  );
}
