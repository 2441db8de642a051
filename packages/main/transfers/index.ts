export { CancelledUploads, getUploadKey } from './cancelledUploads.ts';
export { createTransfers, type Transfers } from './createTransfers.ts';
export { tooLittleSpace } from './downloads/errors.ts';
export { type ActiveDownloads, destinationTaken, findDownloadsFolder, placeOf } from './downloads/index.ts';
export { ObjectFetcher } from './downloads/objectFetcher.ts';
export { PARTIAL_SUFFIX, partialPathFor } from './downloads/partialPaths.ts';
export { proposedFileName } from './downloads/proposedFileName.ts';
export type { SignedRequest } from './downloads/receiving/messages.ts';
export { toSignedRequest } from './downloads/signedRequest.ts';
export {
  findUnansweredUploads,
  fitForStreaming,
  MultipartSourceChangedError,
  MultipartStoppedError,
  maybeThrottle,
  type StopMode,
  startReading,
  watchRequest,
} from './multipart/index.ts';
export { SOURCE_SHA_METADATA } from './multipart/objectMetadata.ts';
export { registerTransfers } from './registerTransfers.ts';
export type { UploadStateEntry } from './resume-journal/uploadStateEntry.ts';
export { createTransferId } from './transfer-journal/transferId.ts';
export { type RestoreNews, TransferJournal } from './transfer-journal/transferJournal.ts';
export { largestWhole } from './upload-worker/messages.ts';
export type { OverseenOptions } from './uploads/fileUploads.ts';
export { type PathPurpose, validateFilePath } from './uploads/localPathPolicy.ts';
export { createFolderMarker } from './uploads/session/createFolderMarker.ts';
export { checkBucketHasWebsiteHosting } from './uploads/websiteHosting.ts';
export type { OwnJournal } from './uploadWorkerManager.ts';
export { fetchUrlStream } from './url-uploads/fetchUrlStream.ts';
