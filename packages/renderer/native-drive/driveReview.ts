/*
 * Builds the requests that the user confirms before a drive is added or is allowed to change S3.
 * Both functions share the operation, the usage and the permissions for changes, so the two
 * reviews agree on what such a drive needs. Nothing is sent from here: useNativeDrives passes the
 * functions to its changes as their `review`.
 */
import type { DriveSummary } from '@corvane/bridge/native-drive/drive.ts';
import type { BillableOperationRequest } from '../cost/index.ts';

/** A bucket, or a folder of it, that is to become a drive. */
export interface DriveTarget {
  bucket: string;
  /**
   * May end in a slash, as in “holidays/”; missing or empty means the whole bucket.
   */
  prefix?: string | undefined;
  region?: string | undefined;
}

const reading = ['s3:ListBucket', 's3:GetObject'];
/**
 * Complete by itself: it replaces the reading list instead of being added to it.
 */
const changing = [
  ...['s3:ListBucket', 's3:GetObject', 's3:GetObjectTagging', 's3:PutObject', 's3:PutObjectTagging'],
  ...['s3:DeleteObject', 's3:AbortMultipartUpload'],
];
/** How many requests an hour a drive makes by itself. */
const usage = { requestCount: 600 };

export function reviewOfNewDrive(
  { bucket, prefix = '', region = '' }: DriveTarget,
  { app, allowsChanges }: { app: string; allowsChanges: boolean },
): BillableOperationRequest {
  // Picks both the place where the drive appears and the limit for folders, 250 objects or 1,000.
  const isExplorer = app === 'Explorer';
  return {
    operation: 's3-native-drive',
    region,
    resource: `s3://${[bucket, prefix.replace(/\/+$/, '')].filter(Boolean).join('/')}`,
    permissions: allowsChanges ? changing : reading,
    usage,
    details: [
      `The drive appears in ${isExplorer ? "Explorer's navigation pane" : "Finder's sidebar under Locations"}. Nothing is downloaded until you open a folder or file.`,
      allowsChanges
        ? "Changes are allowed: saves, new files, renames and deletes in the drive are made on S3. A save never overwrites someone else's newer version; it is kept next to it as “name (conflict …)”."
        : 'Read-only: you can open and copy files, but nothing on S3 can be changed from the drive. You can allow changes later.',
      'Archived (Glacier) objects are listed but never downloaded automatically; restore them in Corvane first.',
      'The drive works while Corvane is open and signed in with this profile. Credentials stay inside Corvane.',
      `Renaming or deleting folders of more than ${isExplorer ? '250' : '1,000'} objects is refused in the drive; use Corvane's reviewed tools for those.`,
    ],
  };
}

/**
 * For a drive that exists, so its prefix is joined as it stands.
 */
export function reviewOfChanges({
  displayName,
  bucket,
  prefix,
  region,
}: DriveSummary): BillableOperationRequest {
  return {
    operation: 's3-native-drive',
    region,
    resource: `s3://${[bucket, prefix].filter(Boolean).join('/')}`,
    permissions: changing,
    usage,
    details: [
      `Saves, new files, renames and deletes made in “${displayName}” will change S3.`,
      'Conflicting saves are kept as copies, never overwritten.',
    ],
  };
}
