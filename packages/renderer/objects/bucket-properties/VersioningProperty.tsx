import { useBucketVersioning } from '../../bucket-settings/index.ts';
import { StatusPill } from '../../ui/index.ts';
import { ReadProperty } from './ReadValue.tsx';

const tones = { Enabled: 'good', Suspended: 'warn', Disabled: 'neutral' } as const;

/** Whether a bucket keeps the versions of its objects. */
export function VersioningProperty({ bucketName }: { bucketName: string }) {
  const reading = useBucketVersioning(bucketName);
  return (
    <ReadProperty
      label="Versioning"
      what="versioning"
      permission="s3:GetBucketVersioning"
      capability="versioning"
      reading={reading}
    >
      {({ status }) => <StatusPill tone={tones[status]}>{status}</StatusPill>}
    </ReadProperty>
  );
}
