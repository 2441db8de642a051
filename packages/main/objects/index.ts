export { createAclReader, oncePerBucket } from './access-rights/accessRights.ts';
export { readObjectOwnership } from './access-rights/objectOwnership.ts';
export {
  checksumAlgorithms,
  contentMd5,
  wholeChecksum,
  wholeChecksumAlgorithm,
} from './copying/contentChecks.ts';
export { copyAnnotations } from './copying/copyAnnotations.ts';
export { incompleteCopy, withAdvice } from './copying/copyErrors.ts';
export { checksumInParts } from './copying/copyInParts.ts';
export { copyWithRights, finishCopy } from './copying/copyObject.ts';
export { type PartLimits, partRanges, planCopyParts, s3PartLimits } from './copying/copyParts.ts';
export { withS3CopyRetry } from './copying/copyRetry.ts';
export {
  type ContentDescription,
  type CopyTask,
  contentOf,
  ifUnchanged,
  sourceOf,
  storageOf,
} from './copying/copyTask.ts';
export { copyVersion } from './copying/copyVersion.ts';
export { isCopyOf } from './copying/isCopyOf.ts';
export { lookBeforeRepeating } from './copying/lookBeforeRepeating.ts';
export { restoreLostTags } from './copying/losableTags.ts';
export { readSource } from './copying/readSource.ts';
export { askForTags } from './copying/readTags.ts';
export { removeLookedAt } from './copying/removeSource.ts';
export { beginRewriting, type RewriteTarget, rewriteObject } from './copying/rewriteObject.ts';
export { readUserMetadata } from './copying/userMetadata.ts';
export { runPatiently } from './create-bucket/runPatiently.ts';
export { sendCreation } from './create-bucket/sendCreation.ts';
export { type Found, markDeleted } from './deletion/markDeleted.ts';
export { deleteBucket } from './empty-bucket/deleteBucket.ts';
export { findBucket } from './findBucket.ts';
export { findObject, headObject, isSameObject, type ObjectHead } from './findObject.ts';
export { isItself } from './folder-moves/object/acceptObject.ts';
export { verifyCopy } from './folder-moves/object/verifyCopy.ts';
export { isKeyTooLong } from './folder-moves/prefixes.ts';
export { registerPrefixMoveIPCHandlers } from './folder-moves/registerFolderMoves.ts';
export { compareKeys } from './listing/compareKeys.ts';
export { everyPage } from './listing/everyPage.ts';
export type { ListedObject } from './listing/folderListing.ts';
export { listAnnotationEntries } from './listing/listAnnotationEntries.ts';
export { listBehind } from './listing/listBehind.ts';
export {
  listUploadPage,
  listVersionPage,
  listVersionsInRow,
  type VersionPage,
} from './listing/listByMarkers.ts';
export { listPage } from './listing/listPage.ts';
export { invalidAnswer, refuseEmptyPages } from './listing/refuseListing.ts';
export { listFilesRecursively } from './local-folder/listFilesRecursively.ts';
export { previewObject } from './preview/previewObject.ts';
export { streamToBuffer } from './preview/streamToBuffer.ts';
export { type ReplacedObject, readReplaced } from './readReplaced.ts';
export { registerBuckets } from './registerBuckets.ts';
export { registerObjects } from './registerObjects.ts';
export { isObjectArchived, parseRestoreHeader } from './restoreHeader.ts';
export { hasOwnVersion, isSuspended, keepNullVersion } from './versioning.ts';
export { writeIfFree } from './writeIfFree.ts';
