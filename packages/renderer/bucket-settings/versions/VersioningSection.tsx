/*
 * Shows a bucket's versioning status with a switch to change it, and the object versions below
 * unless the status is Disabled. VersioningSection only sets the scope; BucketVersioning reads the
 * status, sends a change and waits for the read-back. The displayed status comes from the reading
 * and not from what was requested, so the switch turns once S3 tells the new status. If that takes
 * too long, a warning stays until the status matches or another change begins.
 */
import type { Versioning } from '@corvane/bridge/bucket-settings/versions.ts';
import { RefreshCw } from 'lucide-react';
import { useState } from 'react';
import { useConnectionKey } from '../../connections/index.ts';
import { Badge, Button, InlineNotice } from '../../ui/index.ts';
import { SettingChanges } from '../setting/SettingChanges.tsx';
import { SettingReading } from '../setting/SettingReading.tsx';
import { SettingSwitch } from '../setting/SettingSwitch.tsx';
import { useSettingChange } from '../setting/useSettingChange.ts';
import { ObjectVersions } from './ObjectVersions.tsx';
import type { VersioningReadBack } from './readBackVersioningStatus.ts';
import { useBucketVersioning } from './useBucketVersioning.ts';
import { usePutBucketVersioning } from './usePutBucketVersioning.ts';

/** Whether a bucket keeps the versions of its objects, and which there are. */
export function VersioningSection({ bucketName }: { bucketName: string }) {
  // What is still awaited or asked is of one bucket at one place, and ends with it.
  const scope = JSON.stringify([bucketName, useConnectionKey()]);
  // A new key remounts the component, which drops the requested status and the warning and,
  // through the unmount, aborts a running read-back.
  return <BucketVersioning key={scope} bucketName={bucketName} />;
}

const badges = { Enabled: 'success', Suspended: 'warning', Disabled: 'outline' } as const;

function BucketVersioning({ bucketName }: { bucketName: string }) {
  const reading = useBucketVersioning(bucketName);
  const { putVersioning } = usePutBucketVersioning();
  // Missing until the first change. Compared with the status that is read, it tells whether the
  // warning still applies.
  const [requested, setRequested] = useState<Versioning>();
  /** Why S3 may not tell yet what was requested. */
  const [delay, setDelay] = useState('');
  // Sends the change and turns the outcome of the read-back into a notice. The switch passes
  // Enabled or Suspended, never Disabled, because S3 cannot take a bucket back to its state before
  // versioning.
  const change = useSettingChange(async (status: Versioning) => {
    setRequested(status);
    // Clears the warning of an earlier change, which would be about another request.
    setDelay('');
    const readBack = await putVersioning({ bucketName, status });
    // Must come before the fallback below: a cancelled read-back is not confirmed either and would
    // be reported as a delay.
    if (readBack.cancelled) return undefined;
    if (readBack.confirmed) {
      const message = `Versioning ${status.toLowerCase()} for ${bucketName}`;
      return { title: 'Versioning Updated', message };
    }
    // The request succeeded but no reading showed the new status. The text goes both into the
    // notice and into state, where it outlasts the notice.
    const message = describeDelay(readBack);
    setDelay(message);
    return { variant: 'warning', title: `Waiting for S3 to report ${status}`, message };
  });

  // Refreshing is disabled during a fetch or a change. The switch is also disabled after a failed
  // reading, since the status in view may then be outdated.
  return (
    <SettingReading
      reading={reading}
      what="versioning status"
      permission="s3:GetBucketVersioning"
      capability="versioning"
      loadingText="Loading versioning status..."
    >
      {({ status, mfaDelete }) => (
        <>
          <div className="flex items-center justify-between gap-4">
            <p className="text-muted">
              Versioning keeps what is overwritten or deleted as earlier versions, which cost storage.
            </p>
            <Button
              variant="outline"
              size="sm"
              disabled={reading.isFetching || change.isPending}
              onClick={() => reading.refetch()}
            >
              <RefreshCw aria-hidden />
              Refresh versioning status
            </Button>
          </div>
          {delay && !change.isPending && status !== requested && (
            <InlineNotice variant="warning" data-testid="versioning-readback-warning">
              {delay}
            </InlineNotice>
          )}
          <SettingChanges>
            <SettingSwitch
              title="Bucket Versioning"
              description="Once enabled, it can only be suspended: no new versions are made then, and those that exist stay."
              badge={
                <Badge variant={reading.isFetching ? 'outline' : badges[status]}>
                  {reading.isFetching ? 'Checking…' : status}
                </Badge>
              }
              isOn={status === 'Enabled'}
              isPending={change.isPending}
              disabled={reading.isFetching || reading.isError}
              onChange={(isOn) => change.run(isOn ? 'Enabled' : 'Suspended')}
            >
              {status === 'Enabled' && <p className="text-muted">MFA Delete: {mfaDelete}</p>}
              {change.isPending && <p role="status">Saving… waiting for S3 to report {requested}</p>}
            </SettingSwitch>
          </SettingChanges>
          {status !== 'Disabled' && <ObjectVersions bucketName={bucketName} />}
        </>
      )}
    </SettingReading>
  );
}

/**
 * A status that was read wins over an error, even if later readings failed: with Suspended read
 * once and then a failure, the text says "still reports Suspended". With no status and the error
 * "Access Denied", it says "the status could not be read back (Access Denied)".
 */
function describeDelay({ last, lastError }: VersioningReadBack): string {
  const state = last
    ? `still reports ${last.status}`
    : `the status could not be read back${lastError ? ` (${lastError})` : ''}`;
  return `S3 accepted the change but ${state}. AWS can take a few minutes; Refresh to check.`;
}
