import type { DriveCounters } from './driveCounters.ts';

/** A bucket, or a folder of it, that stands in Finder or Explorer. It is stored: fields keep their names. */
export interface DriveConfig {
  id: string;
  displayName: string;
  bucket: string;
  /** Without slashes at its ends; empty for the whole bucket. */
  prefix: string;
  region: string;
  readOnly: boolean;
  /** The fingerprint of the sign-in that has added it, and alone may use it. */
  identity: string;
  profile: string | null;
  /** The origin of a compatible server's endpoint; null for AWS. */
  endpoint: string | null;
  createdAt: string;
  /** Which capabilities of its items Finder knows. */
  itemCapabilities: number;
  /** Its folder on this computer, once that is known. */
  location: string | null;
}

/** What the window sees of a drive. */
export interface DriveSummary extends Omit<DriveConfig, 'identity' | 'itemCapabilities'> {
  /** Whether its own sign-in is the current one. */
  active: boolean;
  /** Whether its component of the operating system has been heard lately. */
  connected: boolean;
  /** It allows changes, but its profile is read-only. */
  writesBlocked?: true;
  /** The operating system waits for the user to turn it on. */
  needsApproval?: true;
  counters: DriveCounters | null;
}
