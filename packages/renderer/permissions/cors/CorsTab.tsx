import type { SettingTabProps } from '../../bucket-settings/index.ts';

/** Which web pages may use a bucket. */
export function CorsTab({ bucketName }: SettingTabProps) {
  return bucketName;
}
