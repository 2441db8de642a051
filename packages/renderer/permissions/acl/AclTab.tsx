import { SettingReading, type SettingTabProps } from '../../bucket-settings/index.ts';
import { InlineNotice } from '../../ui/index.ts';
import { ObjectOwnershipGate } from '../object-ownership/ObjectOwnershipGate.tsx';
import { AclEditor } from './AclEditor.tsx';
import { useGetBucketAcl } from './useGetBucketAcl.ts';

/** The ACL of a bucket, whole. */
export function AclTab({ bucketName, onClose, showTab }: SettingTabProps) {
  const reading = useGetBucketAcl(bucketName);
  return (
    <>
      <ObjectOwnershipGate bucketName={bucketName}>
        <SettingReading
          reading={reading}
          what="ACL"
          permission="s3:GetBucketAcl"
          capability="acl"
          loadingText="Loading ACL..."
        >
          {(data) => (
            <AclEditor
              {...{ bucketName, data, onClose }}
              refetch={reading.refetch}
              showPublicAccess={() => showTab('public-access-block')}
            />
          )}
        </SettingReading>
      </ObjectOwnershipGate>
      <InlineNotice title="AWS access-management guidance" className="mt-4">
        <strong>Tip:</strong> AWS recommends using Bucket Policies and IAM Policies for most access management
        scenarios. ACLs are useful for fine-grained control but may be disabled on newer buckets by default.
      </InlineNotice>
    </>
  );
}
