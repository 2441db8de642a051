import type { PrefixMovePlan, PrefixMoveRequestEstimate } from '@corvane/bridge/objects/folderMovePlan.ts';
import { RUN_PAGE_SIZE } from '../limits.ts';

interface EstimatedFolder extends Pick<PrefixMovePlan, 'versioning'> {
  objects: number;
  /** Objects that are copied in parts, and their parts. */
  largeObjects: number;
  copyParts: number;
  /** How many pages were listed for the plan. */
  pages: number;
  /** Whether the objects can have rights of their own, which are copied, too. */
  usesAcls: boolean;
}

/** How many requests a move takes, from its plan to the last deletion, when nothing has to be repeated. */
export function estimateMoveRequests(folder: EstimatedFolder): PrefixMoveRequestEstimate {
  const { objects, largeObjects, copyParts, pages, usesAcls, versioning } = folder;
  const listings = pages + Math.max(1, Math.ceil(objects / RUN_PAGE_SIZE));
  // At the original and the destination, before the copy and after it. Where versioning is suspended, both may hide an older
  // version that would be lost.
  const looks = versioning === 'Suspended' ? 6 : 4;
  return {
    // A copy in parts is begun and completed, and the annotations of its original are listed.
    putClassRequests: listings + objects + 2 * largeObjects + copyParts,
    // The tags of a large object are read, too.
    getClassRequests: objects * (looks + (usesAcls ? 1 : 0)) + largeObjects,
    deleteRequests: objects,
  };
}
