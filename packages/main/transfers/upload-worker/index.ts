export type * from './messages.ts';
export {
  encodeTagging,
  PRESERVABLE_STORAGE_CLASSES,
  preservedStorageClass,
  preserveNotesFromHead,
  preserveOptionsFromHead,
  preserveRequestParams,
} from './preservation.ts';
export type { PreserveSet } from './preserveSet.ts';
export { determineUploadConcurrency, UPLOAD_MEMORY_CAP } from './uploadConcurrency.ts';
