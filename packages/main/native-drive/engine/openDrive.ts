import type { S3Client } from '@aws-sdk/client-s3';
import type { DriveConfig } from '@corvane/bridge/native-drive/drive.ts';
import type { DriveCounters, DriveIssue } from '@corvane/bridge/native-drive/driveCounters.ts';
import { holdClient, isSameOwner } from '../../connections/index.ts';
import { isExpiredSignIn } from '../../errors/awsErrors.ts';
import type { Database } from '../../sqlite/database.ts';
import { versionOf } from '../items/fileItem.ts';
import type { DriveItem } from '../items/item.ts';
import { fullKey } from '../items/itemIds.ts';
import { ChangeHistory } from '../state/changeHistory.ts';
import { driveDatabase } from '../state/driveDatabase.ts';
import { StableIds } from '../state/stableIds.ts';
import { WatchedFolders } from '../state/watchedFolders.ts';
import { countingClient } from './countingClient.ts';
import { DriveError, toDriveError } from './driveError.ts';
import type { DriveServices } from './driveServices.ts';
import type { HiddenEntries } from './hiddenEntries.ts';
import { PendingListings } from './pendingListings.ts';

/** That something in folders of a drive has changed: on S3, or by the drive itself in another way than was asked for. */
export interface ChangeNotice {
  anchor: string;
  containers: string[];
  origin?: 'local';
}

const mostIssues = 5;

/** A drive that is served, with what it remembers. */
export class OpenDrive {
  config: DriveConfig;
  readonly services: DriveServices;
  readonly database: Database;
  readonly history: ChangeHistory;
  readonly folders: WatchedFolders;
  readonly ids: StableIds;
  readonly listings: PendingListings;
  readonly counters: Omit<DriveCounters, 'hiddenCount' | 'hiddenSample' | 'watchedFolders' | 'issues'>;
  /** By the folders' ids. */
  readonly #hidden = new Map<string, HiddenEntries>();
  #issues: DriveIssue[] = [];
  /** Ends with the drive. */
  readonly #end = new AbortController();

  readonly #onChange: (notice: ChangeNotice) => void;

  constructor(config: DriveConfig, services: DriveServices, onChange: (notice: ChangeNotice) => void) {
    this.config = { ...config };
    this.#onChange = onChange;
    this.services = services;
    this.database = driveDatabase(services.folders.state(config.id));
    this.history = new ChangeHistory(this.database);
    this.folders = new WatchedFolders(this.database, this.history, () => this.now);
    this.ids = new StableIds(this.database);
    this.listings = new PendingListings(this.history);
    this.counters = {
      ...{ listRequests: 0, getRequests: 0, putRequests: 0, deleteRequests: 0, headRequests: 0 },
      ...{ bytesDownloaded: 0, bytesUploaded: 0, since: this.now.toISOString() },
    };
    if (this.history.open())
      console.warn('[nativeDrive] drive was not closed cleanly; resetting its change history', config.id);
  }

  get now(): Date {
    return this.services.now?.() ?? new Date();
  }

  get signal(): AbortSignal {
    return this.#end.signal;
  }

  /** Whether the sign-in that has added it is the current one. */
  get isActive(): boolean {
    const { identity, endpoint } = this.config;
    return isSameOwner({ identity, endpoint: endpoint ?? 'aws' }, this.services.identity.currentOwner());
  }

  /** Fails unless the drive's own sign-in is the current one. */
  checkIdentity(): void {
    if (this.isActive) return;
    const { profile } = this.config;
    const name = profile ? ` with “${profile}”` : '';
    throw new DriveError('NOT_AUTHENTICATED', `Open Corvane and sign in${name} to use this drive.`);
  }

  /** The client for one undertaking, which ends it under the keys with which it has begun. */
  client(): S3Client {
    this.checkIdentity();
    try {
      return countingClient(holdClient(this.services)(), this.counters);
    } catch (error) {
      // A computer that has slept finds its keys expired. The next try has new ones, if the sign-in can renew them.
      if (isExpiredSignIn(error)) void this.services.clients.renewExpired().catch(() => {});
      throw toDriveError(error, 'signing in');
    }
  }

  /** The place of an item's object; a relative key ends in "/" for a folder. */
  placeOf(relativeKey: string): { bucketName: string; key: string } {
    return { bucketName: this.config.bucket, key: fullKey(this.config.prefix, relativeKey) };
  }

  /** Notes a change for who asks for changes later. */
  noteUpdate(...items: DriveItem[]): void {
    this.database.change((sql) => {
      for (const item of items) {
        this.history.append(sql, item.id, item);
        this.folders.note(sql, item.id, versionOf(item));
      }
    });
  }

  /** The same for an item that is gone, with all that is in it. */
  noteDeletion(id: string): void {
    this.database.change((sql) => {
      this.history.append(sql, id);
      this.folders.note(sql, id);
    });
    if (id.endsWith('/')) this.forgetFolder(id);
  }

  /** Watches a folder no more that was moved or deleted. */
  forgetFolder(folderId: string): void {
    this.database.change((sql) => this.folders.forget(sql, folderId));
    for (const id of this.#hidden.keys()) if (id.startsWith(folderId)) this.#hidden.delete(id);
  }

  tellChange(containers: readonly string[], origin?: 'local'): void {
    const { anchor } = this.history;
    this.#onChange({ anchor, containers: [...new Set(containers)], ...(origin && { origin }) });
  }

  setHidden(folderId: string, hidden: HiddenEntries): void {
    if (hidden.count > 0) this.#hidden.set(folderId, hidden);
    else this.#hidden.delete(folderId);
  }

  noteIssue(issue: Omit<DriveIssue, 'at'>): void {
    const noted = {
      ...issue,
      name: issue.name.slice(0, 200),
      message: issue.message.slice(0, 500),
      at: this.now.toISOString(),
    };
    const [last] = this.#issues;
    const isRepeated = last?.action === noted.action && last.name === noted.name && last.code === noted.code;
    this.#issues = [noted, ...this.#issues.slice(isRepeated ? 1 : 0)].slice(0, mostIssues);
  }

  summary(): DriveCounters {
    const hidden = [...this.#hidden.values()];
    const hiddenSample = hidden.find(({ sample }) => sample)?.sample;
    return {
      ...this.counters,
      hiddenCount: hidden.reduce((sum, { count }) => sum + count, 0),
      ...(hiddenSample && { hiddenSample }),
      watchedFolders: this.folders.count,
      issues: this.#issues.map((issue) => ({ ...issue })),
    };
  }

  /** What was told is kept, unless the drive is removed. */
  close({ isRemoved = false } = {}): void {
    this.#end.abort();
    this.listings.clear();
    if (!isRemoved) this.history.close();
    this.database.close();
  }
}
