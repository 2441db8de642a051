import { SettingReading } from '../../bucket-settings/index.ts';
import type { ReadingProps } from '../editing/readSetting.ts';
import { useBucketCors } from './useBucketCors.ts';
import type { ReadCors } from './useCorsEditor.ts';

/** Shows which web pages may use a bucket once that was read, or why it could not be. */
export function CorsReading({ bucketName, className, children }: ReadingProps<ReadCors>) {
  const reading = useBucketCors(bucketName);
  return (
    <SettingReading
      reading={reading}
      what="CORS rules"
      permission="s3:GetBucketCORS"
      capability="cors"
      loadingText="Loading CORS configuration..."
      className={className}
    >
      {(data) => children({ bucketName, data, refetch: reading.refetch })}
    </SettingReading>
  );
}
