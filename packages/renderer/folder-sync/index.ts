export { FolderSyncHost } from './FolderSyncHost.tsx';
export { FolderSyncSummary } from './FolderSyncSummary.tsx';
export { SyncStatusHost } from './runs/SyncStatusHost.tsx';
export { useSyncCounts } from './useSyncCounts.ts';
export { useWaitingSyncs } from './useWaitingSyncs.ts';
