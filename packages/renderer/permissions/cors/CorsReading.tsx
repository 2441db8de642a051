import type { ReactNode } from 'react';
import { SettingReading } from '../../bucket-settings/index.ts';
import { useBucketCors } from './useBucketCors.ts';
import type { ReadCors } from './useCorsEditor.ts';

interface Props {
  bucketName: string;
  className?: string;
  /** Draws their editor. */
  children: (read: ReadCors) => ReactNode;
}

/** Shows which web pages may use a bucket once that was read, or why it could not be. */
export function CorsReading({ bucketName, className, children }: Props) {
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
