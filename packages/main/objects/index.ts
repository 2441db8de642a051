export { listFilesRecursively } from './local-folder/listFilesRecursively.ts';
export { isObjectArchived } from './preview/isObjectArchived.ts';
export { type ObjectsOptions, registerObjects } from './registerObjects.ts';
