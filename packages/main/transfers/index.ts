export { CancelledUploads, getUploadKey } from './cancelledUploads.ts';
export { registerTransfers } from './registerTransfers.ts';
export { TransferJournal } from './transfer-journal/transferJournal.ts';
