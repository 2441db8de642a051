import type { BillableOperationRequest } from '../../cost/index.ts';
import { useChange } from '../../requests/index.ts';
import { formatCount, pluralizeCount } from '../../text/formatNumbers.ts';
import { shortenName } from '../../ui/index.ts';
import { type ObjectListItem, sendWindowEvent } from '../../window/index.ts';
import { useCountedRun } from '../bulk/useCountedRun.ts';
import { type Choice, findMismatches, type Mismatch } from './restoreForm.ts';

/** What is to be restored, and how. */
export interface RestoreOrder {
  bucketName: string;
  items: readonly ObjectListItem[];
  choice: Choice;
  /** The copy that is there now would stay longer. */
  isShorter?: boolean;
}

const restoring = {
  reason: 'Restore failed',
  name: 'Restore',
  review: reviewOf,
  touches: ({ bucketName }: RestoreOrder) => [['glacier-status', bucketName]],
};

/** Asks S3 to restore one object after the review of costs and permissions. */
export function useInitiateRestore() {
  return useChange({
    ...restoring,
    request: ({ bucketName, items: [item], choice }: RestoreOrder) =>
      showInTransfers(api.glacier.initiateRestore({ bucketName, key: item!.key, ...choice })),
  });
}

/**
 * Asks S3 to restore many objects after the review. Those that fail are part of the answer. `done` is how far a long run is.
 */
export function useInitiateBulkRestore() {
  const { done, follow } = useCountedRun();
  const restoreMany = useChange({
    ...restoring,
    request({ bucketName, items, choice }: RestoreOrder) {
      const keys = items.map(({ key }) => key);
      return showInTransfers(
        follow((runId) => api.glacier.initiateBulkRestore({ bucketName, keys, ...choice, runId })),
      );
    },
  });
  return { done, restoreMany };
}

/** Has the list of transfers read again as soon as S3 has answered. */
async function showInTransfers<Reply>(request: Promise<Reply>): Promise<Reply> {
  try {
    return await request;
  } finally {
    sendWindowEvent('mirelo:restores-requested');
  }
}

function reviewOf({ bucketName, items, choice }: RestoreOrder): BillableOperationRequest {
  const { tier, restoreMode, days = 0 } = choice;
  const isTiered = restoreMode === 'intelligent-tiering';
  const [item] = items;
  return {
    operation: 's3-restore',
    resource:
      items.length > 1
        ? `s3://${bucketName} (${formatCount(items.length)} objects)`
        : `s3://${bucketName}/${item!.key}`,
    usage: {
      objectCount: items.length,
      retrievalTier: tier,
      storageClass: isTiered ? 'S3 Intelligent-Tiering Archive' : 'S3 Glacier/Deep Archive',
    },
    details: [
      pluralizeCount(items.length, 'restore request'),
      `Retrieval tier: ${tier}`,
      isTiered
        ? 'Intelligent-Tiering controls restored-copy lifetime.'
        : `Temporary restored copy retained for ${pluralizeCount(days, 'day')}.`,
      ...findMismatches(items, choice).map(nameMismatch),
    ],
  };
}

/** As many names as fit into a sentence. */
const mostNames = 3;

function nameMismatch({ text, items, isPartial }: Mismatch): string {
  if (!isPartial) return text;
  const names = items.slice(0, mostNames).map(({ displayName }) => shortenName(displayName));
  const others = items.length - names.length;
  return `${text} Affected: ${names.join(', ')}${others > 0 ? ` and ${formatCount(others)} more` : ''}.`;
}
