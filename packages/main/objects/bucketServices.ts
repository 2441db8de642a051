import type { Shell, ShellWindow } from '@corvane/shell';
import type { AccountClients, S3ClientManager, SavedConnections, SignedIn } from '../connections/index.ts';
import type { KnowsJobs } from '../s3/places/refuseMeeting.ts';
import type { SearchLocalIndex } from './all-accounts/searchBucket.ts';

/** What whole buckets need of the program. */
export interface BucketServices extends SignedIn {
  clients: S3ClientManager;
  work: KnowsJobs;
  /** Clients of saved accounts, which leave the session alone. */
  accountClients: Pick<AccountClients, 'createS3ClientForAccount'>;
  saved: Pick<SavedConnections, 'unlock' | 'getStoredAccount'>;
  /** Ask before a bucket becomes public. */
  dialogs: Pick<Shell['dialogs'], 'showMessageBox'>;
  getMainWindow(): ShellWindow | null;
  searchLocalIndex?: SearchLocalIndex | undefined;
}
