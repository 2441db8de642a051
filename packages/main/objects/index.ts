export { createAclReader } from './copying/accessRights.ts';
export { type RewriteTarget, type RewrittenHeaders, rewriteObject } from './copying/rewriteObject.ts';
export { findObject, headObject, type ObjectHead } from './findObject.ts';
export { listUploadPage, listVersionPage } from './listing/listByMarkers.ts';
export { listPage } from './listing/listPage.ts';
export { listFilesRecursively } from './local-folder/listFilesRecursively.ts';
export { registerObjects } from './registerObjects.ts';
export { isObjectArchived, parseRestoreHeader } from './restoreHeader.ts';
export { writeIfFree } from './writeIfFree.ts';
