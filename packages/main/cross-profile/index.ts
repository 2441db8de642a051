/*
 * Transfers between saved accounts, and relationships that keep places of theirs alike. A transfer is a job (`jobs`) that looks
 * whether it can begin (`preflight`) and then brings across single objects (`object`), all their versions (`histories`) or the
 * settings of a bucket (`buckets`). The runs of a relationship (`syncs`) compare both sides and start such transfers.
 */
export { CrossProfileTransferService } from './jobs/crossProfileTransferService.ts';
export { registerCrossProfileSyncIPCHandlers } from './registerCrossProfileSyncs.ts';
export { registerCrossProfileTransferIPCHandlers } from './registerCrossProfileTransfers.ts';
export { CrossProfileSyncService } from './syncs/crossProfileSyncService.ts';
