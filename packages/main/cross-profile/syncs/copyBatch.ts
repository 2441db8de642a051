/*
 * Collects planned copies and updates of one sync relationship and turns them into a single
 * transfer request. The caller adds actions until the batch is full, then takes the request and
 * begins a new batch.
 */
import type { CrossProfileSyncRelationship } from '@corvane/bridge/cross-profile/syncRelationship.ts';
import type {
  CrossProfileTransferRequest,
  ReviewedDestination,
} from '@corvane/bridge/cross-profile/transferJob.ts';
import { MAX_KEYS } from '../request/transferOptions.ts';
import type { PlannedAction } from './compareSides.ts';

/** Objects that one transfer copies. Each replaces only what the comparison has seen in its place. */
export class CopyBatch {
  readonly #relationship: CrossProfileSyncRelationship;
  readonly #keys: string[] = [];
  readonly #etags = new Map<string, string | null>();

  constructor(relationship: CrossProfileSyncRelationship) {
    this.#relationship = relationship;
  }

  get isEmpty(): boolean {
    return this.#keys.length === 0;
  }

  get isFull(): boolean {
    // The same limit that `requireTransfer` sets for selected keys, so a full batch is still
    // accepted. `add` itself does not check it.
    return this.#keys.length === MAX_KEYS;
  }

  add({ source, destination }: PlannedAction): void {
    const { source: from, destination: to } = this.#relationship;
    // Only for actions with a source, so never for a deletion.
    const { key } = source!;
    this.#keys.push((from.prefix ?? '') + key);
    // Planned keys are relative. From 'a/' to 'b/', 'x' is selected as 'a/x' but its ETag is filed
    // under 'b/x'. Null records that nothing was there.
    this.#etags.set((to.prefix ?? '') + key, destination?.eTag ?? null);
  }

  get request(): CrossProfileTransferRequest {
    const { source, destination, strategy, transferOptions } = this.#relationship;
    const reviewedDestination: ReviewedDestination = {
      bucket: destination.bucket,
      etags: Object.fromEntries(this.#etags),
    };
    return {
      operation: 'copy',
      strategy,
      source,
      destination,
      keys: this.#keys,
      options: {
        ...transferOptions,
        conflictPolicy: 'overwrite',
        versionMode: 'current',
        reviewedDestination,
      },
    };
  }
}
