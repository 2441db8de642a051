/*
 * Transfers between saved accounts, and relationships that keep places of theirs alike. What the window asks for (`request`)
 * becomes a job (`jobs`). It looks whether it can begin (`preflight`), and brings across buckets with their settings (`buckets`),
 * objects (`object`) or all their versions (`histories`). A relationship (`syncs`) compares its sides and starts such transfers.
 */
export { CrossProfileTransferService } from './jobs/crossProfileTransferService.ts';
export { registerCrossProfileSyncIPCHandlers } from './registerCrossProfileSyncs.ts';
export { registerCrossProfileTransferIPCHandlers } from './registerCrossProfileTransfers.ts';
export { CrossProfileSyncService } from './syncs/crossProfileSyncService.ts';
