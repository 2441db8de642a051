import type { SettingTabProps } from '../../bucket-settings/index.ts';

/** The ACL of a bucket, whole. */
export function AclTab({ bucketName }: SettingTabProps) {
  return bucketName;
}
