import type { SettingTabProps } from '../../bucket-settings/index.ts';

/** The policy of a bucket: as text, statement by statement, or to read. */
export function BucketPolicyTab({ bucketName }: SettingTabProps) {
  return bucketName;
}
