import type { PrefixMoveCounters } from '@corvane/bridge/objects/folderMoveJob.ts';
import type { MoveStep } from '../object/moveStep.ts';

const counterOf = { checksum: 'verifiedChecksum', etag: 'verifiedEtag', size: 'verifiedSize' } as const;

/** The counters after a step. An object counts once it has moved, or once it has turned out that there is nothing to move. */
export function countStep(counters: PrefixMoveCounters, { s, z = 0, v, a }: MoveStep): PrefixMoveCounters {
  const { processed, skipped, deleted, bytesMoved } = counters;
  if (s === 'done') return { ...counters, processed: processed + 1, skipped: skipped + 1 };
  if (s !== 'deleted') return counters;
  const counted = {
    ...counters,
    processed: processed + 1,
    deleted: deleted + 1,
    bytesMoved: bytesMoved + z,
  };
  counted[a ? 'alreadyAtDestination' : 'copied']++;
  if (v) counted[counterOf[v]]++;
  return counted;
}
