import type { RequestRegistry, Shell, ShellWindow } from '@corvane/shell';
import type { AccountClients, S3ClientManager, SavedConnections, SignedIn } from '../connections/index.ts';
import { registerAllAccounts } from './all-accounts/registerAllAccounts.ts';
import { registerBucketSearch } from './bucket-search/registerBucketSearch.ts';
import { registerCreateBucket } from './create-bucket/registerCreateBucket.ts';
import { registerEmptyBucket } from './empty-bucket/registerEmptyBucket.ts';

/** What whole buckets need of the program. */
export interface BucketServices extends SignedIn {
  clients: S3ClientManager;
  /** Clients of saved accounts, which leave the session alone. */
  accountClients: Pick<AccountClients, 'createS3ClientForAccount'>;
  saved: Pick<SavedConnections, 'unlock' | 'getStoredAccount'>;
  /** Ask before a bucket becomes public. */
  dialogs: Pick<Shell['dialogs'], 'showMessageBox'>;
  getMainWindow(): ShellWindow | null;
}

/** Answers the window's requests to make, search, empty and delete buckets, and to look into those of all accounts. */
export function registerBuckets(requests: RequestRegistry, services: BucketServices): void {
  registerAllAccounts(requests, services);
  registerBucketSearch(requests, services);
  registerCreateBucket(requests, services);
  registerEmptyBucket(requests, services);
}
