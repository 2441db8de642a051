export { CrossProfileTransferService } from './jobs/crossProfileTransferService.ts';
export { registerCrossProfileSyncIPCHandlers } from './registerCrossProfileSyncs.ts';
export { registerCrossProfileTransferIPCHandlers } from './registerCrossProfileTransfers.ts';
export { CrossProfileSyncService } from './syncs/crossProfileSyncService.ts';
