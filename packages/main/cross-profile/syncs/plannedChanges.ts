import { isSameETag } from '../../s3/eTags.ts';
import type { PlannedAction } from './compareSides.ts';

/** An object of the destination as the plan has seen it. */
export interface PlannedDeletion {
  key: string;
  size: number;
  eTag: string | undefined;
  /** In milliseconds. */
  lastModified: number | undefined;
}

/** What a run remembers of its plan, so that it leaves alone what changes at the destination afterwards. */
export class PlannedChanges {
  readonly deletions: PlannedDeletion[] = [];
  /** The keys of what somebody has changed at the destination, and that stays. */
  readonly kept: string[] = [];
  /** The ETags of those that are to be replaced. */
  readonly #replaced = new Map<string, string | undefined>();

  add({ action, destination }: PlannedAction): void {
    if (!destination) return;
    const { key, size, eTag, lastModified } = destination;
    if (action === 'keep') this.kept.push(key);
    else if (action === 'update') this.#replaced.set(key, eTag);
    else this.deletions.push({ key, size, eTag, lastModified: lastModified?.getTime() });
  }

  /** Whether what is to be written now replaces nothing but what the plan has seen. */
  covers({ destination }: PlannedAction): boolean {
    if (!destination) return true;
    const { key, eTag } = destination;
    return this.#replaced.has(key) && isSameETag(this.#replaced.get(key), eTag);
  }
}
