export type * from './messages.ts';
export { determineUploadConcurrency, UPLOAD_MEMORY_CAP } from './uploadConcurrency.ts';
