/*
 * Lets the user switch the scheduled scans of a bucket on and off and choose their interval.
 * ScanSchedule first decides by the server whether schedules are on offer; only then is the
 * schedule read and handed to the badge in the heading and to the form. The form writes through
 * useScheduleChange, while the interval chosen with the switch off lives in its own state.
 */
import type { ScheduledScan } from '@corvane/bridge/security-scan/schedules.ts';
import { useState } from 'react';
import { SettingReading, SettingSwitch } from '../../bucket-settings/index.ts';
import { useProviderCapabilities } from '../../connections/index.ts';
import { formatCount, pluralizeCount } from '../../text/formatNumbers.ts';
import { Badge, ChoiceField, CollapsibleSection } from '../../ui/index.ts';
import { ScheduleOutcome } from './ScheduleOutcome.tsx';
import { mostScheduled, useSchedule, useScheduleChange } from './useSchedule.ts';

/** Lets the scan of a bucket run again and again, and tells what has become public since. */
export function ScanSchedule({ bucketName }: { bucketName: string }) {
  const { isCompatible } = useProviderCapabilities();
  return isCompatible ? (
    <CollapsibleSection title="Scheduled scans">
      <p className="text-muted">
        Scans run by schedule only in buckets at AWS, and this server is another one.
      </p>
    </CollapsibleSection>
  ) : (
    <ScheduleAtAws bucketName={bucketName} />
  );
}

/**
 * A component of its own, so that its hooks run, and the schedule is read, only where scheduled
 * scans are on offer.
 */
function ScheduleAtAws({ bucketName }: { bucketName: string }) {
  const reading = useSchedule(bucketName);
  // Undefined while loading, after a failed first load, or if the bucket has no schedule; the
  // heading then has no badge.
  const schedule = reading.isPending || reading.isLoadingError ? undefined : reading.data.schedule;
  return (
    <CollapsibleSection title="Scheduled scans" badge={schedule && <ScheduleBadge schedule={schedule} />}>
      <SettingReading reading={reading} what="schedule" loadingText="Loading the schedule">
        {() => <ScheduleForm bucketName={bucketName} schedule={schedule} />}
      </SettingReading>
    </CollapsibleSection>
  );
}

/** What matters while the section is closed. */
function ScheduleBadge({
  schedule: { enabled, cadenceHours, newlyPublicCount },
}: {
  schedule: ScheduledScan;
}) {
  // The double negation below matters: React would print a bare 0 in front of && as text.
  return (
    <>
      <Badge variant="outline">{enabled ? nameCadence(cadenceHours) : 'Paused'}</Badge>
      {!!newlyPublicCount && (
        <Badge variant="destructive">{formatCount(newlyPublicCount)} newly public</Badge>
      )}
    </>
  );
}

/**
 * In hours: 168 is 7 * 24, a week, and 720 is 30 * 24, thirty days.
 */
const cadences = [1, 6, 12, 24, 168, 720];

/** How often a scan runs, as in "Every 6 hours". */
export function nameCadence(hours: number): string {
  if (hours === 1) return 'Every hour';
  if (hours === 24) return 'Every day';
  if (hours === 168) return 'Every week';
  // Whole days are named as days: 720 % 24 is 0, so it reads "Every 30 days", while 6 stays "Every
  // 6 hours".
  return `Every ${hours % 24 ? pluralizeCount(hours, 'hour') : pluralizeCount(hours / 24, 'day')}`;
}

interface Props {
  bucketName: string;
  schedule: ScheduledScan | undefined;
}

function ScheduleForm({ bucketName, schedule }: Props) {
  // The state takes the saved interval only when the form is first mounted; a day is the start for
  // a bucket without a schedule.
  const [chosen, choose] = useState(schedule?.cadenceHours ?? 24);
  // Its run takes the hours to switch on or to change the interval, and undefined to switch off.
  const change = useScheduleChange(bucketName, schedule);
  const isOn = schedule?.enabled === true;
  // While the schedule is on, the saved interval is shown, so the field follows what is stored;
  // while it is off, the local choice waits for the switch.
  const hours = isOn ? schedule.cadenceHours : chosen;
  // A saved interval outside the list must still be selectable, so it is added and sorted in: 48
  // lands between 24 and 168. The Set drops it if it is there already.
  const choices = [...new Set([...cadences, hours])].sort((one, other) => one - other);
  return (
    <SettingSwitch
      title="Scan again by itself"
      description={`While Corvane runs and this profile is signed in. Such a scan leaves nothing out, so it fails where there are more than ${formatCount(mostScheduled)} objects.`}
      isOn={isOn}
      isPending={change.isPending}
      onChange={(turnedOn) => change.run(turnedOn ? hours : undefined)}
    >
      <div className="mt-2 max-w-56">
        <ChoiceField
          label="How often"
          // Records keep the order of what is no number.
          choices={Object.fromEntries(choices.map((each) => [`${each} h`, nameCadence(each)]))}
          value={`${hours} h`}
          disabled={change.isPending}
          onChange={(value) => {
            // parseInt stops at the space, so "24 h" gives 24.
            const wanted = Number.parseInt(value, 10);
            choose(wanted);
            // With the schedule on, a new interval is saved at once; otherwise it is only
            // remembered until the switch is turned on.
            if (isOn) change.run(wanted);
          }}
        />
      </div>
      {schedule && <ScheduleOutcome schedule={schedule} />}
    </SettingSwitch>
  );
}
