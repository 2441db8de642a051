/*
 * Sums up in one panel whether changes are allowed in the signed-in account, how buckets are
 * scanned by schedule, and what has become public. The facts come from two separate readings, the
 * profile guard and the schedules, and the panel itself changes nothing. Where a reading has no
 * data yet, its badges say "Not known", so that missing data is not mistaken for a zero or for
 * permission.
 */
import { isReadOnlyGuard } from '@corvane/bridge/workbench/profileGuard.ts';
import type { ReactNode } from 'react';
import { useProviderCapabilities } from '../../connections/index.ts';
import { dataOf } from '../../requests/index.ts';
import { nameCadence, useSchedules } from '../../security-scan/index.ts';
import { formatDateTime, formatTime } from '../../text/formatDateTime.ts';
import { countOr } from '../../text/formatNumbers.ts';
import { StatusBadge } from '../../ui/index.ts';
import { useProfileGuard, WorkbenchPanel } from '../../workbench/index.ts';

/** How safe the signed-in account and the selected bucket are, as far as this program knows. */
export function SecurityOverview({ bucketName }: { bucketName: string | undefined }) {
  return (
    <WorkbenchPanel
      panel="security-control-center"
      title="Security control center"
      description="What Corvane itself knows. It takes the place of none of AWS's own services, such as GuardDuty, Macie or Security Hub."
    >
      <dl className="grid @3xl:grid-cols-3 grid-cols-1 gap-3">
        <Changes />
        <Scans bucketName={bucketName} />
      </dl>
    </WorkbenchPanel>
  );
}

function Fact({ title, children }: { title: string; children: ReactNode }) {
  return (
    <div className="rounded-md border border-line px-3 py-2.5">
      <dt className="text-muted text-xs">{title}</dt>
      <dd className="mt-1 grid justify-items-start gap-1">{children}</dd>
    </div>
  );
}

function Changes() {
  const reply = useProfileGuard();
  // A reply without a guard counts as not read-only here, with no unlock time.
  const { readOnly = false, unlockedUntil = 0 } = reply?.guard ?? {};
  // The badge tests this before readOnly. A profile that is marked read-only but not refused is in
  // its unlocked time, so the next case shows when that ends. With the two swapped, a locked
  // profile would read as allowed.
  const isRefused = isReadOnlyGuard(reply);
  return (
    <Fact title="Changes in this account">
      {!reply ? (
        <StatusBadge variant="neutral">Not known</StatusBadge>
      ) : isRefused ? (
        <StatusBadge variant="success">Refused: it is read-only</StatusBadge>
      ) : readOnly ? (
        <StatusBadge variant="warning">Allowed until {formatTime(unlockedUntil)}</StatusBadge>
      ) : (
        <StatusBadge variant="neutral">Allowed</StatusBadge>
      )}
    </Fact>
  );
}

function Scans({ bucketName }: { bucketName: string | undefined }) {
  const { isCompatible } = useProviderCapabilities();
  const reading = useSchedules();
  // Stands after both hooks, because React needs the same hooks in the same order at each render.
  if (isCompatible) return null;
  const schedules = dataOf(reading)?.schedules;
  // If several schedules name this bucket, the last in the list wins. Without a selected bucket
  // the badge counts the enabled schedules instead.
  const schedule = schedules?.findLast(({ bucket }) => bucket === bucketName);
  // Failures and newly public objects are taken from the whole list, even when a bucket is
  // selected and the first fact speaks of that bucket alone.
  const failed = schedules?.filter(({ lastStatus }) => lastStatus === 'failed') ?? [];
  // Schedules without a count add 0: counts of 2, none and 3 give 5.
  const exposed = schedules?.reduce((sum, { newlyPublicCount = 0 }) => sum + newlyPublicCount, 0) ?? 0;
  // The fragment keeps both facts as direct children of the parent's grid, beside the one about
  // changes.
  return (
    <>
      <Fact title={bucketName === undefined ? 'Scans by schedule' : `Scans of ${bucketName}`}>
        {!schedules ? (
          <StatusBadge variant="neutral">Not known</StatusBadge>
        ) : bucketName === undefined ? (
          <StatusBadge variant="neutral">
            {countOr('None', schedules.filter(({ enabled }) => enabled).length, 'bucket')}
          </StatusBadge>
        ) : schedule?.enabled ? (
          <>
            <StatusBadge variant="success">{nameCadence(schedule.cadenceHours)}</StatusBadge>
            <span className="text-muted text-xs">Next: {formatDateTime(schedule.nextRunAt)}</span>
          </>
        ) : (
          <StatusBadge variant="neutral">{schedule ? 'Paused' : 'Not scheduled'}</StatusBadge>
        )}
      </Fact>
      <Fact title="Newly public since the scans before">
        {!schedules ? (
          <StatusBadge variant="neutral">Not known</StatusBadge>
        ) : (
          <StatusBadge variant={exposed > 0 ? 'danger' : 'neutral'}>
            {countOr('None', exposed, 'object')}
          </StatusBadge>
        )}
        {failed.length > 0 && (
          <StatusBadge variant="warning">Failed: {failed.map(({ bucket }) => bucket).join(', ')}</StatusBadge>
        )}
      </Fact>
    </>
  );
}
