import type { SettingTabProps } from '../../bucket-settings/index.ts';

/** Makes a policy for people and roles that are to reach the bucket. */
export function IamPolicyTab({ bucketName }: SettingTabProps) {
  return bucketName;
}
