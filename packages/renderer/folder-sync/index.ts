export { FolderSyncHost } from './FolderSyncHost.tsx';
export { SyncStatusHost } from './runs/SyncStatusHost.tsx';
