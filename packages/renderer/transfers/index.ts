export { openTransfersPanel } from './openTransfersPanel.ts';
export { TransfersPanel } from './panel/TransfersPanel.tsx';
export { transfersPanelStore } from './transfersPanelStore.ts';
export { UploadProgressList } from './upload-list/UploadProgressList.tsx';
export { openUploadList } from './upload-list/uploadListStore.ts';
export type { NavigateToUpload } from './upload-list/useUploadActions.tsx';
export { extractDropItems } from './uploads/extractDropItems.ts';
export { UploadStartError } from './uploads/startUploads.ts';
export { useStartUploads } from './uploads/useStartUploads.ts';
