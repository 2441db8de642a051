export { CancelledUploads, getUploadKey } from './cancelledUploads.ts';
export type { SignedRequest } from './downloads/receiving/messages.ts';
export { toSignedRequest } from './downloads/signedRequest.ts';
export { fitForStreaming, startReading, watchRequest } from './multipart/index.ts';
export { registerTransfers } from './registerTransfers.ts';
export { type RestoreNews, TransferJournal } from './transfer-journal/transferJournal.ts';
export { type PathPurpose, validateFilePath } from './uploads/localPathPolicy.ts';
