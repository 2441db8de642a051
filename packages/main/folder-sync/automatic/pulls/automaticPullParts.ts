import type { AwsServices } from '../../../connections/index.ts';
import type { FolderSyncEngine } from '../../run/folderSyncEngine.ts';
import type { FolderSyncServices } from '../../services.ts';
import type { SyncStore } from '../../store/syncStore.ts';
import type { SyncEvents } from '../../syncEvents.ts';
import type { QueueRequests } from './queueRequests.ts';

export interface AutomaticPullParts {
  services: AwsServices & Pick<FolderSyncServices, 'clients' | 'identity' | 'workbench'>;
  store: Pick<SyncStore, 'profiles'>;
  engine: Pick<FolderSyncEngine, 'pullProfile' | 'isBusy'>;
  events: Pick<SyncEvents, 'error'>;
  /** The client of SQS is of no use to the start of the program. */
  loadQueueRequests(): Promise<QueueRequests>;
}
