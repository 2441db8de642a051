export { CancelledUploads, getUploadKey } from './cancelledUploads.ts';
export { fitForStreaming, watchRequest } from './multipart/index.ts';
export { registerTransfers } from './registerTransfers.ts';
export { type RestoreNews, TransferJournal } from './transfer-journal/transferJournal.ts';
