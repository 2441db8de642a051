import { SettingReading } from '../../bucket-settings/index.ts';
import type { ReadingProps } from '../editing/readSetting.ts';
import { useGetPublicAccessBlock } from './useGetPublicAccessBlock.ts';
import type { ReadPublicAccess } from './usePublicAccessEditor.ts';

/** Shows what a bucket refuses of rights for everybody once that was read, or why it could not be. */
export function PublicAccessReading({ bucketName, children }: ReadingProps<ReadPublicAccess>) {
  const reading = useGetPublicAccessBlock(bucketName);
  return (
    <SettingReading
      reading={reading}
      what="Block Public Access settings"
      permission="s3:GetBucketPublicAccessBlock"
      capability="publicAccessBlock"
      loadingText="Loading Public Access settings..."
    >
      {(data) => children({ bucketName, data, refetch: reading.refetch })}
    </SettingReading>
  );
}
