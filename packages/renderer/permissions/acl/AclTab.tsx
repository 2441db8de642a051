/*
 * Puts the reading of a bucket's ACL around the full editor, which is therefore mounted only with
 * data, and leads its wish for the public access settings to the tab 'public-access-block'. The
 * tip stands outside the reading, so it shows during loading and after a failure too.
 */
import type { SettingTabProps } from '../../bucket-settings/index.ts';
import { InlineNotice } from '../../ui/index.ts';
import { AclEditor } from './AclEditor.tsx';
import { AclReading } from './AclReading.tsx';

/** The ACL of a bucket, whole. */
export function AclTab({ bucketName, onClose, showTab }: SettingTabProps) {
  return (
    <>
      <AclReading bucketName={bucketName}>
        {(read) => (
          <AclEditor {...read} onClose={onClose} showPublicAccess={() => showTab('public-access-block')} />
        )}
      </AclReading>
      <InlineNotice title="AWS access-management guidance" className="mt-4">
        <strong>Tip:</strong> AWS recommends using Bucket Policies and IAM Policies for most access management
        scenarios. ACLs are useful for fine-grained control but may be disabled on newer buckets by default.
      </InlineNotice>
    </>
  );
}
