/*
 * Builds the requests that are put before the user ahead of a comparison or a checksum
 * verification: what it touches, how much it may use, which permissions it needs and what it will
 * do. These are plain values without side effects; useComparison hands them to its reviewed run
 * together with the call they describe.
 */
import type { FolderComparison } from '@corvane/bridge/two-panes/localSync.ts';
import type { BillableOperationRequest } from '../../cost/index.ts';
import { formatPaneBytes } from '../formatPaneBytes.ts';
import type { TwoPanes } from '../paneState.ts';
import { addressOf } from '../places.ts';
import { localAndBucket } from './folderPair.ts';

/**
 * Spread into both comparison reviews, which add their own resource and details, so a change here
 * alters both.
 */
const listing = {
  operation: 's3-folder-compare',
  usage: { requestCount: 20 },
  permissions: ['s3:ListBucket', 's3:GetBucketLocation'],
} satisfies BillableOperationRequest;

/** Before two places of buckets are compared. */
export function reviewOfBuckets({ left, right }: TwoPanes): BillableOperationRequest {
  return {
    ...listing,
    resource: `${addressOf(left)} ↔ ${addressOf(right)}`,
    details: [
      'Dry-run only: recursively lists up to 10,000 objects on each side.',
      'No object content is downloaded and no objects are changed.',
      'A capped result can be reviewed but cannot be applied as a complete sync plan.',
    ],
  };
}

/** Before a folder is compared with a place in a bucket. */
export function reviewOfFolder(panes: TwoPanes): BillableOperationRequest {
  // The local address comes first even when the bucket is in the left pane, unlike the review of
  // two buckets, which keeps left before right.
  return {
    ...listing,
    resource: localAndBucket(panes).map(addressOf).join(' ↔ '),
    details: [
      'Dry-run recursively inventories at most 10,000 files on each side.',
      'Symbolic links and special local files are excluded.',
      'No files are changed and object content is not downloaded during the initial metadata comparison.',
    ],
  };
}

/** Before their content is compared. */
export function reviewOfVerification(
  panes: TwoPanes,
  { bytes, count }: FolderComparison['remote'],
): BillableOperationRequest {
  // Index 1 is the bucket's pane, whichever side it is on. The bytes come from the earlier
  // comparison, and useComparison passes the same number on as the checksum limit, so the amount
  // shown and the limit agree.
  return {
    operation: 's3-download',
    resource: addressOf(localAndBucket(panes)[1]),
    usage: { bytes, objectCount: count },
    permissions: ['s3:GetObject', 's3:ListBucket'],
    details: [
      `Downloads up to ${formatPaneBytes(bytes)} to compute SHA-256 locally; content is not retained.`,
      'The locked plan is rebuilt from current local and remote state.',
      'Objects that change while hashing are rejected by ETag preconditions.',
    ],
  };
}
