import { SettingReading } from '../../bucket-settings/index.ts';
import type { ReadingProps } from '../editing/readSetting.ts';
import { useGetBucketPolicy } from './useGetBucketPolicy.ts';
import type { ReadPolicy } from './usePolicyEditor.ts';

/** Shows the policy of a bucket once that was read, or why it could not be. */
export function PolicyReading({ bucketName, className, children }: ReadingProps<ReadPolicy>) {
  const reading = useGetBucketPolicy(bucketName);
  return (
    <SettingReading
      reading={reading}
      what="bucket policy"
      permission="s3:GetBucketPolicy"
      capability="bucketPolicy"
      loadingText="Loading policy..."
      className={className}
    >
      {(data) => children({ bucketName, data, refetch: reading.refetch })}
    </SettingReading>
  );
}
