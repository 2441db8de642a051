/*
 * Shows whether Transfer Acceleration is on for a bucket, with a switch to change it and, while it
 * is on, the endpoint to use. The status that was read decides both, so the endpoint comes and
 * goes with the reading and not with the click.
 */
import type { Acceleration } from '@corvane/bridge/bucket-settings/requestCharges.ts';
import { CopyButton } from '../../ui/index.ts';
import { boxLook } from '../setting/boxLook.ts';
import { SettingChanges } from '../setting/SettingChanges.tsx';
import { SettingReading } from '../setting/SettingReading.tsx';
import { SettingSwitch } from '../setting/SettingSwitch.tsx';
import { StateBadge } from '../setting/StateBadge.tsx';
import { useSettingChange } from '../setting/useSettingChange.ts';
import { useBucketAcceleration, usePutBucketAcceleration } from './useBucketAcceleration.ts';

/** Whether a bucket is reached over the nearest edge location. */
export function TransferAccelerationSection({ bucketName }: { bucketName: string }) {
  const reading = useBucketAcceleration(bucketName);
  return (
    <SettingReading
      reading={reading}
      what="Transfer Acceleration setting"
      permission="s3:GetAccelerateConfiguration"
      loadingText="Loading..."
    >
      {({ status }) => (
        <>
          <SettingChanges>
            <AccelerationSwitch bucketName={bucketName} status={status} />
          </SettingChanges>
          {status === 'Enabled' && <AcceleratedEndpoint bucketName={bucketName} />}
        </>
      )}
    </SettingReading>
  );
}

/**
 * Handles the status as on or off, though its badge shows the word that was read.
 */
function AccelerationSwitch({ bucketName, status }: { bucketName: string; status: Acceleration }) {
  const put = usePutBucketAcceleration();
  const saving = useSettingChange(async (isOn: boolean) => {
    // Turning it off suspends it, as S3 has no request that takes the setting away again. The same
    // word, in lower case, ends the message, as in "Transfer Acceleration suspended".
    const next = isOn ? 'Enabled' : 'Suspended';
    await put({ bucketName, status: next });
    return { title: 'Updated', message: `Transfer Acceleration ${next.toLowerCase()}` };
  });
  // Any status other than "Enabled" counts as off.
  const isOn = status === 'Enabled';
  return (
    <SettingSwitch
      title="Transfer Acceleration"
      description="Uses CloudFront edge locations to accelerate uploads over long distances."
      badge={<StateBadge isOn={isOn}>{status}</StateBadge>}
      isOn={isOn}
      isPending={saving.isPending}
      onChange={saving.run}
    />
  );
}

/**
 * Drawn only while the status is "Enabled", since the bucket does not answer at this host
 * otherwise.
 */
function AcceleratedEndpoint({ bucketName }: { bucketName: string }) {
  // The bucket name becomes the first part of the host, so "shop" gives
  // "shop.s3-accelerate.amazonaws.com". The text shown and the text copied are this same value.
  const host = `${bucketName}.s3-accelerate.amazonaws.com`;
  return (
    <div className={boxLook}>
      <h3 className="font-medium">Accelerated Endpoint</h3>
      <div className="flex items-center gap-1">
        <code className="wrap-anywhere select-text font-mono text-code">{host}</code>
        <CopyButton label="Copy endpoint" text={host} />
      </div>
      <p className="text-muted">
        Use this endpoint instead of the standard S3 endpoint for faster transfers.
      </p>
    </div>
  );
}
