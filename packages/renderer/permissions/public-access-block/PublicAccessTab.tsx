import type { SettingTabProps } from '../../bucket-settings/index.ts';

/** What a bucket refuses of rights for everybody. */
export function PublicAccessTab({ bucketName }: SettingTabProps) {
  return bucketName;
}
