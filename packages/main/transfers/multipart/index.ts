export { abortMultipartUpload } from './abortMultipartUpload.ts';
export { crc32ToBase64, takesChecksums } from './checksums.ts';
export { reconcilePossiblyCompletedUpload, writtenAllTheSame } from './completeUpload.ts';
export {
  MultipartNotStoredError,
  MultipartPartsError,
  MultipartSourceChangedError,
  MultipartStatePersistenceError,
  MultipartStoppedError,
  MultipartUnansweredError,
  type StopMode,
} from './errors.ts';
export { startReading } from './hashing/hashThreads.ts';
export { listAllMultipartParts, type MultipartUploadAddress, type UploadedPart } from './listParts.ts';
export type {
  MultipartUploadOptions,
  MultipartUploadOutcome,
  MultipartUploadState,
} from './multipartOptions.ts';
export { COMPLETION_TOKEN_METADATA, SOURCE_SHA_METADATA } from './objectMetadata.ts';
export { fileHandleRangeStream } from './rangeStream.ts';
export {
  hashFileSha256,
  type MultipartSourceIdentity,
  readMultipartSourceIdentity,
} from './sourceIdentity.ts';
export { fitForStreaming, watchRequest } from './streaming.ts';
export { maybeThrottle, ThroughputLimitedStream } from './throughputLimit.ts';
export { MultipartTransferController } from './transferController.ts';
export { findUnansweredUploads } from './unansweredUploads.ts';
export { uploadFileMultipart } from './uploadFileMultipart.ts';
