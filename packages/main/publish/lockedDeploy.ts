import type { Owner } from '@corvane/bridge/connections/owner.ts';
import type { PublishEnvironment } from '@corvane/bridge/publish/sites.ts';
import type { SyncItem, SyncRow } from '@corvane/bridge/two-panes/localSync.ts';

/** What the user has looked over. */
export interface LockedDeploy {
  id: string;
  createdAt: number;
  owner: Owner;
  environment: PublishEnvironment;
  /** The local folder, by its real path. */
  root: string;
  /** New and changed files. */
  uploads: SyncRow[];
  /** Objects of earlier deploys whose files are gone. */
  gone: SyncItem[];
}
