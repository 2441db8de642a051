export { findObject } from './findObject.ts';
export { listPage } from './listing/listPage.ts';
export { listFilesRecursively } from './local-folder/listFilesRecursively.ts';
export { isObjectArchived } from './preview/isObjectArchived.ts';
export { registerObjects } from './registerObjects.ts';
export { writeIfFree } from './writeIfFree.ts';
