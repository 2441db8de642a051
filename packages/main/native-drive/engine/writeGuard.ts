/*
 * Decides whether a change to a drive may go ahead, and writes outcomes to the audit log. The
 * drive's own setting is asked first, then the active profile; both refusals carry the code
 * READ_ONLY. The profile check and the log name the object by the same address.
 */
import { activeProfile } from '../../workbench/index.ts';
import { DriveError } from './driveError.ts';
import type { OpenDrive } from './openDrive.ts';

/** What the audit log calls a change. */
type DriveOperation = `nativeDrive:${'create' | 'save' | 'conflictCopy' | 'move' | 'delete'}`;

const addressOf = (drive: OpenDrive, relativeKey: string) => {
  const { bucketName, key } = drive.placeOf(relativeKey);
  return `s3://${bucketName}/${key}`;
};

/** Fails where nothing may be changed. */
export function requireWritable(drive: OpenDrive, operation: DriveOperation, relativeKey: string): void {
  if (drive.config.readOnly) {
    throw new DriveError(
      'READ_ONLY',
      'This drive is read-only. Change it in Corvane → Finder/Explorer drives to allow changes.',
    );
  }
  const { workbench } = drive.services;
  const profile = activeProfile(workbench);
  const guard = workbench.profiles.check(profile, operation, addressOf(drive, relativeKey));
  if (!guard.allowed) throw new DriveError('READ_ONLY', guard.error || 'This profile is read-only.');
}

/**
 * It checks nothing, and requireWritable does not call it: a refusal gets into the log only when
 * the caller reports it as 'blocked'.
 */
export function audit(
  drive: OpenDrive,
  operation: DriveOperation,
  relativeKey: string,
  status: 'success' | 'failed' | 'blocked',
  detail?: string,
): void {
  const { workbench } = drive.services;
  const resource = addressOf(drive, relativeKey);
  workbench.audit.append({ profile: activeProfile(workbench), operation, resource, status, detail });
}
