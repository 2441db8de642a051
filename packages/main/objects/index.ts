export { createAclReader } from './access-rights/accessRights.ts';
export { readObjectOwnership } from './access-rights/objectOwnership.ts';
export { s3PartLimits } from './copying/copyParts.ts';
export { withS3CopyRetry } from './copying/copyRetry.ts';
export type { ContentDescription } from './copying/copyTask.ts';
export { copyVersion } from './copying/copyVersion.ts';
export { isCopyOf } from './copying/isCopyOf.ts';
export { lookBeforeRepeating } from './copying/lookBeforeRepeating.ts';
export { beginRewriting, type RewriteTarget, rewriteObject } from './copying/rewriteObject.ts';
export { readUserMetadata } from './copying/userMetadata.ts';
export { findObject, headObject, type ObjectHead } from './findObject.ts';
export { registerPrefixMoveIPCHandlers } from './folder-moves/registerFolderMoves.ts';
export { listAnnotationEntries } from './listing/listAnnotationEntries.ts';
export { listBehind } from './listing/listBehind.ts';
export {
  listUploadPage,
  listUploadPage,
  listVersionPage,
  listVersionPage,
  type VersionPage,
} from './listing/listByMarkers.ts';
export { listPage } from './listing/listPage.ts';
export { refuseEmptyPages } from './listing/refuseListing.ts';
export { listFilesRecursively } from './local-folder/listFilesRecursively.ts';
export { previewObject } from './preview/previewObject.ts';
export { streamToBuffer } from './preview/streamToBuffer.ts';
export { registerBuckets } from './registerBuckets.ts';
export { registerObjects } from './registerObjects.ts';
export { isObjectArchived, parseRestoreHeader } from './restoreHeader.ts';
export { hasOwnVersion, isSuspended, keepNullVersion } from './versioning.ts';
export { writeIfFree } from './writeIfFree.ts';
