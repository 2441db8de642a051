export {
  type DownloadNotices,
  useDownloadedKeys,
  useDownloadObject,
  useDownloadProgress,
} from './download/useDownloadObject.ts';
export { formatTimeLeft, formatTransferRate } from './formatTransfer.ts';
export { useJobEnds } from './job-ends/useJobEnds.ts';
export { TransfersPanel } from './panel/TransfersPanel.tsx';
export { transfersPanelStore } from './transfersPanelStore.ts';
export { UploadProgressList } from './upload-list/UploadProgressList.tsx';
export { openUploadList } from './upload-list/uploadListStore.ts';
export type { NavigateToUpload } from './upload-list/useUploadActions.tsx';
export { extractDropItems } from './uploads/extractDropItems.ts';
export { holdsFolder } from './uploads/holdsFolder.ts';
export { UploadStartError } from './uploads/uploadStartError.ts';
export { type UploadRequest, useStartUploads } from './uploads/useStartUploads.ts';
export { LinkRequestHost } from './url-upload/LinkRequestHost.tsx';
