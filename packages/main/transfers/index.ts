export { CancelledUploads, getUploadKey } from './cancelledUploads.ts';
export { registerTransfers } from './registerTransfers.ts';
