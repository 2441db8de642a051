export { CancelledUploads, getUploadKey } from './cancelledUploads.ts';
