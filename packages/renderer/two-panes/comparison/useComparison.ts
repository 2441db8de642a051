import type { PrefixComparison } from '@corvane/bridge/two-panes/comparePrefixes.ts';
import type { FolderComparison, FolderPair, SyncOutcome } from '@corvane/bridge/two-panes/localSync.ts';
import { useState } from 'react';
import { answerOf } from '../../answers/answerOf.ts';
import type { BillableOperationRequest } from '../../cost/index.ts';
import type { TwoPanes } from '../paneState.ts';
import { addressOf, hasLocation, isOnePlace } from '../places.ts';
import { useReviewed } from '../useReviewed.ts';
import { reviewOfBuckets, reviewOfFolder, reviewOfVerification } from './comparisonReviews.ts';
import { folderPairOf } from './folderPair.ts';

/** How many files and objects of each side are compared. */
const maxObjects = 10_000;

/** What the panes' places differ in, or what a sync of them could not do. */
export type Finding =
  | ({ of: 'buckets' } & PrefixComparison)
  | ({ of: 'folder' } & FolderComparison)
  | ({ of: 'sync' } & SyncOutcome);

/**
 * Compares what the panes show. What was found is kept with its places, and counts only while the panes show just these:
 * nothing can be done to a place that is no longer shown.
 */
export function useComparison(panes: TwoPanes) {
  const { left, right, tell } = panes;
  const places = JSON.stringify([addressOf(left), addressOf(right)]);
  const [kept, setKept] = useState<{ places: string; finding: Finding | undefined }>();
  const { run, isPending } = useReviewed(panes);
  const show = (finding: Finding | undefined) => setKept({ places, finding });

  /** What was found `before` counts until the answer comes, and also when none does. */
  const find = (review: BillableOperationRequest, ask: () => Promise<Finding>, before?: Finding) =>
    run({
      review,
      async run() {
        tell(undefined);
        show(before);
        show(await ask());
      },
    });

  const compareBuckets = async (): Promise<Finding> => {
    const reply = api.tier4ComparePrefixes({
      leftBucket: left.bucket,
      leftPrefix: left.prefix,
      rightBucket: right.bucket,
      rightPrefix: right.prefix,
      maxObjects,
    });
    return { of: 'buckets', ...(await answerOf(reply, 'Comparison failed')) };
  };

  const compareFolder = async (
    options?: Pick<FolderPair, 'verifyChecksums' | 'maxChecksumBytes'>,
  ): Promise<Finding> => {
    const reply = api.tier4CompareLocalS3({ ...folderPairOf(panes), maxObjects, ...options });
    const reason = options ? 'Checksum verification failed' : 'Comparison failed';
    return { of: 'folder', ...(await answerOf(reply, reason)) };
  };

  const compare = async () => {
    if (!hasLocation(left) || !hasLocation(right)) return;
    if (left.kind !== right.kind) return await find(reviewOfFolder(panes), () => compareFolder());
    const refuse = (message: string) => tell({ variant: 'danger', message });
    if (left.kind === 'local')
      return refuse(
        'Choose one local pane and one S3 pane. Local-to-local sync belongs in the operating system file manager.',
      );
    if (isOnePlace(panes)) return refuse('Choose two different locations to compare.');
    await find(reviewOfBuckets(panes), compareBuckets);
  };

  /** Compares the content itself, of no more than was found. */
  const verify = (found: Extract<Finding, { of: 'folder' }>) =>
    find(
      reviewOfVerification(panes, found.remote),
      () => compareFolder({ verifyChecksums: true, maxChecksumBytes: found.remote.bytes }),
      found,
    );

  return {
    isComparing: isPending,
    finding: kept?.places === places ? kept.finding : undefined,
    compare,
    verify,
    show,
  };
}

export type Comparison = ReturnType<typeof useComparison>;
