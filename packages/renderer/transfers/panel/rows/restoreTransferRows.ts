import { isRestoring } from '@corvane/bridge/transfers/isRestoring.ts';
import type { RestoreQueueEntry } from '@corvane/bridge/transfers/transferList.ts';
import { s3Uri, type TransferRow } from './transferRow.ts';

const standings = {
  initiated: {
    statusLabel: 'Restore requested',
    group: 'active',
    note: 'S3 completes restores in minutes to hours depending on the tier.',
  },
  'already-restored': { statusLabel: 'Restored', group: 'done' },
  failed: { statusLabel: 'Failed', group: 'attention' },
} as const;

/** Nobody tells when S3 has finished, but it is not to count as active for ever. */
const longAgo = {
  statusLabel: 'Restore requested',
  group: 'done',
  note: 'This was more than 48 hours ago. S3 has usually finished by then.',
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
    ...(status === 'initiated' && !isRestoring({ status, updatedAt }) ? longAgo : standings[status]),
    error,
    updatedAt,
    actions: [],
    bucket,
    key,
  }));
}
