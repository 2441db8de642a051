import type { RestoreQueueEntry } from '@corvane/bridge/transfers/transferList.ts';
import { s3Uri, type TransferRow } from './transferRow.ts';

const restored = { statusLabel: 'Restored', group: 'done' } as const;
const standings = {
  initiated: {
    statusLabel: 'Restore requested',
    group: 'active',
    note: 'S3 completes restores in minutes to hours depending on the tier.',
  },
  'already-restored': restored,
  restored,
  failed: { statusLabel: 'Failed', group: 'attention' },
} as const;

/** The archived objects that were to be made readable. */
export function restoreTransferRows(requests: readonly RestoreQueueEntry[]): TransferRow[] {
  return requests.map(({ id, bucket, key, tier, status, error, updatedAt }) => ({
    id: `restore:${id}`,
    sourceId: id,
    kind: 'restore',
    title: `Restore ${s3Uri(bucket, key)}`,
    detail: tier ? `${tier} retrieval` : undefined,
    status,
    ...standings[status],
    error,
    updatedAt,
    actions: [],
    bucket,
    key,
  }));
}
