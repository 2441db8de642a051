/*
 * Reads a bucket's lifecycle rules and hands them to LifecycleRules through SettingReading.
 * isFetching goes along, because after a save the list has to know whether the rules it shows are
 * still being replaced.
 */
import { SettingReading } from '../setting/SettingReading.tsx';
import { LifecycleRules } from './LifecycleRules.tsx';
import { useLifecycleRules } from './useLifecycleRules.ts';

/** What happens to a bucket's objects as they grow old. */
export function LifecycleSection({ bucketName }: { bucketName: string }) {
  const reading = useLifecycleRules(bucketName);
  return (
    <SettingReading
      reading={reading}
      what="lifecycle rules"
      permission="s3:GetLifecycleConfiguration"
      capability="lifecycle"
      loadingText="Loading lifecycle rules..."
    >
      {({ rules }) => <LifecycleRules bucketName={bucketName} rules={rules} isReading={reading.isFetching} />}
    </SettingReading>
  );
}
