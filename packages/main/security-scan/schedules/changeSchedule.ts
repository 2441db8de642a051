/*
 * Writes changes to the stored scan schedules and notes each in the audit log. Making a schedule
 * first asks AWS for the caller's identity, because that is part of the schedule's key; pausing
 * needs no such request and finds its entries by bucket, region and profile.
 */
import { randomUUID } from 'node:crypto';
import type { ScheduledScan } from '@corvane/bridge/security-scan/schedules.ts';
import type { AwsServices } from '../../connections/index.ts';
import { requireInput } from '../../requests/inputs.ts';
import { activeProfile, type KeptWorkbench } from '../../workbench/index.ts';
import { identifyPrincipal } from './identifyPrincipal.ts';
import type { readScheduleInput } from './scheduleInput.ts';
import { hoursFromNow, securityScanKey } from './securityScanScheduler.ts';

export interface ScheduleServices extends AwsServices {
  workbench: KeptWorkbench;
}

type Wanted = ReturnType<typeof readScheduleInput>;

/** Whether a schedule is the profile's, or that of nobody whom earlier versions have named. */
export function isOfProfile(schedule: ScheduledScan, profile: string): boolean {
  return schedule.profile === undefined || schedule.profile === profile;
}

/** Keeps a bucket's schedules of the signed-in profile from starting anything. */
export function pauseSchedule({ workbench }: ScheduleServices, { bucket, region }: Wanted): ScheduledScan {
  const { scheduledScans, audit } = workbench;
  const profile = activeProfile(workbench);
  const schedules = scheduledScans.read();
  // There may be several, since the key includes the AWS identity and one profile can have
  // scheduled the same bucket under different identities. All are paused, and the first is
  // answered.
  const paused = Object.entries(schedules)
    .filter(([, each]) => each.bucket === bucket && each.region === region && isOfProfile(each, profile))
    .map(([id, each]) => [id, { ...each, enabled: false, revision: randomUUID() }] as const);
  const [first] = paused;
  requireInput(first, 'No schedule exists for this profile and bucket.');
  scheduledScans.write({ ...schedules, ...Object.fromEntries(paused) });
  audit.append({ profile, operation: 'Pause security scan', resource: bucket, status: 'success' });
  return first[1];
}

/** Makes a bucket's schedule for whom AWS takes the signed-in user for, or changes it. */
export async function makeSchedule(services: ScheduleServices, wanted: Wanted): Promise<ScheduledScan> {
  const { bucket, region, cadenceHours } = wanted;
  const { identity } = await identifyPrincipal(services, region);
  const { scheduledScans, audit } = services.workbench;
  const profile = activeProfile(services.workbench);
  const id = securityScanKey(profile, identity, region, bucket);
  const legacyId = `${region}:${bucket}`;
  // Read after the identity was awaited, with no further wait before the write, so a change made
  // during the request to AWS is not overwritten.
  const { [legacyId]: legacy, ...others } = scheduledScans.read();
  const known = others[id];
  // Saving with the same cadence leaves the next run where it was. Going from 24 hours to 12, or
  // an unreadable stored time, sets it to 12 hours from now.
  const keepsTime = known?.cadenceHours === cadenceHours && !Number.isNaN(Date.parse(known.nextRunAt));
  // What was known of earlier runs stays, and the wanted values replace the stored ones.
  const schedule: ScheduledScan = {
    ...known,
    ...wanted,
    profile,
    identity,
    revision: randomUUID(),
    nextRunAt: keepsTime ? known.nextRunAt : hoursFromNow(cadenceHours),
  };
  // An entry under the older key, such as "us-east-1:photos", gives way to the new one unless it
  // already names an identity.
  const kept = legacy?.identity ? { ...others, [legacyId]: legacy } : others;
  scheduledScans.write({ ...kept, [id]: schedule });
  const detail = `enabled; every ${cadenceHours} hours`;
  audit.append({ profile, operation: 'Schedule security scan', resource: bucket, status: 'success', detail });
  return schedule;
}
