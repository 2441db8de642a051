/*
 * Shows the scheduled security scans of the signed-in account in a panel and lets the user pause
 * or resume them. The outer component decides by the provider: on an S3-compatible server it
 * explains that schedules exist for AWS alone, otherwise it mounts the list. The list reads the
 * schedules and hands them to rows, whose switches send changes back. The scanner is opened in two
 * ways: by the panel's button through onOpenTool, and by a row's bucket name through a window
 * event.
 */
import type { ScheduledScan } from '@corvane/bridge/security-scan/schedules.ts';
import { SettingReading } from '../../bucket-settings/index.ts';
import { useProviderCapabilities } from '../../connections/index.ts';
import { nameCadence, ScheduleOutcome, useScheduleChange, useSchedules } from '../../security-scan/index.ts';
import { Badge, Button, Switch } from '../../ui/index.ts';
import { sendWindowEvent, type WorkspaceProps } from '../../window/index.ts';
import { WorkbenchPanel } from '../../workbench/index.ts';

interface Props extends Pick<WorkspaceProps, 'onOpenTool'> {
  bucketName: string | undefined;
}

/** The buckets that are scanned again and again, and what has become public in them. */
export function ScheduledScans({ bucketName, onOpenTool }: Props) {
  // True for a server other than AWS. The list is then not mounted, so its hook asks for no
  // schedules there.
  const { isCompatible } = useProviderCapabilities();
  return (
    <WorkbenchPanel
      panel="scheduled-scans"
      title="Scheduled security scans"
      description="Scans run while Corvane does and you are signed in to the account that they belong to."
      actions={
        !isCompatible && (
          <Button
            variant="outline"
            size="sm"
            disabled={bucketName === undefined}
            onClick={() => onOpenTool('security-scanner')}
          >
            {bucketName === undefined ? 'Select a bucket to scan it' : 'Scan this bucket…'}
          </Button>
        )
      }
    >
      {isCompatible ? (
        <p className="text-muted">
          Scans run by schedule only in buckets at AWS, and this server is another one.
        </p>
      ) : (
        <ScheduleList />
      )}
    </WorkbenchPanel>
  );
}

function ScheduleList() {
  // Rows are keyed by region, bucket and identity together, so two schedules for one bucket under
  // different identities stay separate rows.
  return (
    <SettingReading reading={useSchedules()} what="schedules" loadingText="Loading the schedules">
      {({ schedules }) =>
        schedules.length === 0 ? (
          <p className="text-muted">No bucket of this account is scanned by schedule.</p>
        ) : (
          <ul aria-label="Schedules" className="divide-y divide-line rounded-md border border-line">
            {schedules.map((schedule) => (
              <ScheduleRow
                key={`${schedule.region} ${schedule.bucket} ${schedule.identity}`}
                schedule={schedule}
              />
            ))}
          </ul>
        )
      }
    </SettingReading>
  );
}

function ScheduleRow({ schedule }: { schedule: ScheduledScan }) {
  const { bucket, cadenceHours, enabled } = schedule;
  // The cadence doubles as the on and off signal: with 24 hours stored, switching off runs the
  // change with undefined, and switching on runs it with 24 again. The switch is disabled while a
  // change is pending, so a row can't start a second one meanwhile.
  const change = useScheduleChange(bucket, schedule);
  return (
    <li className="px-3 py-2.5">
      <div className="flex items-center gap-2">
        <button
          type="button"
          className="min-w-0 truncate font-medium hover:underline"
          title="Open the security scanner"
          onClick={() => sendWindowEvent('mirelo:sidebar-action', { action: 'security-scanner', bucket })}
        >
          {bucket}
        </button>
        <Badge variant="outline">{enabled ? nameCadence(cadenceHours) : 'Paused'}</Badge>
        <Switch
          aria-label={`Scan ${bucket} by schedule`}
          className="ml-auto"
          checked={enabled}
          disabled={change.isPending}
          onCheckedChange={(isOn) => change.run(isOn ? cadenceHours : undefined)}
        />
      </div>
      <ScheduleOutcome schedule={schedule} />
    </li>
  );
}
