export { listFilesRecursively } from './local-folder/listFilesRecursively.ts';
export { isObjectArchived } from './preview/isObjectArchived.ts';
export { registerObjects } from './registerObjects.ts';
