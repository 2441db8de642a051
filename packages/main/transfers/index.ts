export { CancelledUploads, getUploadKey } from './cancelledUploads.ts';
export { registerTransfers } from './registerTransfers.ts';
export { type RestoreNews, TransferJournal } from './transfer-journal/transferJournal.ts';
