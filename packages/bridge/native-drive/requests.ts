import { ask, request } from '../declare.ts';
import type { Answer } from '../failure.ts';
import type { DriveSummary } from './drive.ts';

export interface NativeDriveStatus {
  platform: string;
  supported: boolean;
  /** Why it is not. */
  reason?: string;
  /** The file manager that shows the drives. */
  label: 'Finder' | 'Explorer' | null;
  /** Whether somebody is signed in. */
  identityAvailable: boolean;
  /** The profile is read-only. */
  profileWritesBlocked: boolean;
  drives: DriveSummary[];
}

/** A bucket, or a folder of it, that is to become a drive. */
export interface NewDrive {
  bucket: string;
  prefix?: string | undefined;
  /** That of the folder unless given. */
  displayName?: string | undefined;
  /** Nothing can be changed unless this is false. */
  readOnly?: boolean | undefined;
  region?: string | undefined;
}

interface DriveAddress {
  driveId: string;
}

export type RemovedDrive =
  /** It stays: these files were changed here and are not on S3. */
  | { removed: false; unsynced: string[] }
  /** With the folder where such changes were kept, if there are any. */
  | { removed: true; preservedAt?: string };

/** Buckets in Finder and Explorer. */
export const nativeDriveRequests = {
  nativeDriveStatus: ask<Answer<NativeDriveStatus>>('nativeDrive:status', 'reads'),
  nativeDriveAdd: request<NewDrive, Answer<{ drive: DriveSummary }>>('nativeDrive:add', 'reads'),
  nativeDriveRemove: request<DriveAddress & { force?: boolean }, Answer<RemovedDrive>>(
    'nativeDrive:remove',
    'changes',
  ),
  nativeDriveSetReadOnly: request<DriveAddress & { readOnly: boolean }, Answer<{ drive: DriveSummary }>>(
    'nativeDrive:setReadOnly',
    'reads',
  ),
  nativeDriveReveal: request<DriveAddress, Answer<object>>('nativeDrive:reveal', 'reads'),
  nativeDriveRefresh: request<DriveAddress, Answer<{ checked: number; changed: number }>>(
    'nativeDrive:refresh',
    'reads',
  ),
  nativeDriveOpenApprovalSettings: ask<Answer<object>>('nativeDrive:openApprovalSettings', 'reads'),
};
