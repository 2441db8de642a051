import type { FolderMoveRequestEstimate } from '@corvane/bridge/objects/folderMovePlan.ts';

interface CountedFolder {
  objects: number;
  /** Those that are copied in parts, and their parts. */
  largeObjects: number;
  copyParts: number;
  /** How many pages were listed for the plan. */
  pages: number;
}

const keysPerPage = 500;

/** How many requests a move takes, from its plan to the last deletion, when nothing has to be repeated. */
export function estimateMoveRequests(folder: CountedFolder): FolderMoveRequestEstimate {
  const { objects, largeObjects, copyParts, pages } = folder;
  const listings = pages + Math.max(1, Math.ceil(objects / keysPerPage));
  return {
    // A copy in parts is begun and completed.
    putClassRequests: listings + objects + largeObjects + copyParts,
    // Looks at the original and the destination before the copy, and at both after it. S3 does not copy the tags with parts.
    getClassRequests: 4 * objects + largeObjects,
    deleteRequests: objects,
  };
}
