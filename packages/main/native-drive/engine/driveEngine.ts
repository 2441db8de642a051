import { rm } from 'node:fs/promises';
import type { DriveConfig } from '@corvane/bridge/native-drive/drive.ts';
import type { DriveCounters, DriveIssue } from '@corvane/bridge/native-drive/driveCounters.ts';
import { messageOf } from '../../errors/messageOf.ts';
import type { DriveItem } from '../items/item.ts';
import type { Changes } from '../state/changeHistory.ts';
import type { StableIds } from '../state/stableIds.ts';
import { create, type NewItem } from './creating.ts';
import { type Deletion, remove } from './deleting.ts';
import { DriveError } from './driveError.ts';
import type { DriveServices } from './driveServices.ts';
import { type FileRange, fetchFile, fetchRange } from './fetching.ts';
import { type ChangeNotice, OpenDrive } from './openDrive.ts';
import { type ChildName, findChild, type ListedItems, list, stat } from './reading.ts';
import { Refresher, type RefreshResult } from './refreshing.ts';
import { type MovedItem, type Renaming, rename } from './renaming.ts';
import { type FileSave, type Saved, save } from './saving.ts';
import { SharedFetcher } from './sharedFetcher.ts';
import { discardStaged, sweepStaging } from './stagingFolder.ts';

type ChangeListener = (driveId: string, notice: ChangeNotice) => void;

interface Served {
  drive: OpenDrive;
  refresher: Refresher;
}

/**
 * Does at S3 what the operating system asks of its drives, under the sign-in that has added each. Every refusal is a
 * `DriveError`.
 */
export class NativeDriveEngine {
  readonly #services: DriveServices;
  readonly #fetcher: SharedFetcher;
  readonly #drives = new Map<string, Served>();
  readonly #listeners = new Set<ChangeListener>();
  /** Changes under way at S3, which the end of the program waits for. */
  readonly #changes = new Set<Promise<unknown>>();

  constructor(services: DriveServices) {
    this.#services = services;
    this.#fetcher = new SharedFetcher(services);
  }

  /** Serves a drive from now on, or takes up its new settings. */
  openDrive(config: DriveConfig): void {
    const served = this.#drives.get(config.id);
    if (served) {
      served.drive.config = { ...config };
      return;
    }
    const drive = new OpenDrive(config, this.#services, (notice) => this.#tell(config.id, notice));
    this.#drives.set(config.id, { drive, refresher: new Refresher(drive) });
    sweepStaging(this.#services, config.id).catch((error) =>
      console.warn('[nativeDrive] staged downloads could not be removed', messageOf(error)),
    );
  }

  /** Serves a drive no more. One that was removed leaves nothing behind. */
  async closeDrive(driveId: string, { isRemoved = false } = {}): Promise<void> {
    const served = this.#drives.get(driveId);
    this.#drives.delete(driveId);
    served?.drive.close({ isRemoved });
    if (isRemoved) await rm(this.#services.folders.state(driveId), { recursive: true, force: true });
  }

  /** Lets changes come to their end first. */
  async closeAll(): Promise<void> {
    await Promise.allSettled(this.#changes);
    this.closeNow();
  }

  /** For the program's last moment. */
  closeNow(): void {
    this.#fetcher.close();
    for (const { drive } of this.#drives.values()) drive.close();
    this.#drives.clear();
  }

  hasDrive(driveId: string): boolean {
    return this.#drives.has(driveId);
  }

  config(driveId: string): DriveConfig {
    return { ...this.#find(driveId).config };
  }

  /** Whether the sign-in that has added the drive is the current one. */
  isActive(driveId: string): boolean {
    return this.#find(driveId).isActive;
  }

  checkIdentity(driveId: string): void {
    this.#find(driveId).checkIdentity();
  }

  counters(driveId: string): DriveCounters {
    return this.#find(driveId).summary();
  }

  noteIssue(driveId: string, issue: Omit<DriveIssue, 'at'>): void {
    this.#drives.get(driveId)?.drive.noteIssue(issue);
  }

  /** The identifiers that Finder has for a drive's items. */
  stableIds(driveId: string): StableIds {
    return this.#find(driveId).ids;
  }

  /** The returned function ends that. */
  onChange(listener: ChangeListener): () => void {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  }

  currentAnchor(driveId: string): string {
    return this.#find(driveId).history.anchor;
  }

  changes(driveId: string, anchor: string): Changes {
    const drive = this.#find(driveId);
    drive.checkIdentity();
    return drive.history.since(anchor);
  }

  async refresh(driveId: string, options?: { manual: boolean }): Promise<RefreshResult> {
    this.#find(driveId);
    return await this.#drives.get(driveId)!.refresher.refresh(options);
  }

  async stat(driveId: string, id: string): Promise<DriveItem> {
    return await stat(this.#find(driveId), id);
  }

  async child(driveId: string, child: ChildName): Promise<DriveItem> {
    return await findChild(this.#find(driveId), child);
  }

  async list(driveId: string, containerId: string, cursor?: string | null): Promise<ListedItems> {
    return await list(this.#find(driveId), containerId, cursor);
  }

  async fetch(driveId: string, file: Pick<FileRange, 'id' | 'expectedEtag'>) {
    return await fetchFile(this.#find(driveId), this.#fetcher, file);
  }

  async fetchRange(driveId: string, range: FileRange) {
    return await fetchRange(this.#find(driveId), range);
  }

  async discardStaged(driveId: string, path: string): Promise<void> {
    await discardStaged(this.#services, driveId, path);
  }

  async create(driveId: string, item: NewItem): Promise<DriveItem> {
    return await this.#change(driveId, (drive) => create(drive, item));
  }

  async write(driveId: string, order: FileSave): Promise<Saved> {
    return await this.#change(driveId, (drive) => save(drive, order));
  }

  async move(driveId: string, order: Renaming): Promise<MovedItem> {
    return await this.#change(driveId, (drive) => rename(drive, order));
  }

  async delete(driveId: string, order: Deletion): Promise<void> {
    await this.#change(driveId, (drive) => remove(drive, order));
  }

  async #change<Result>(driveId: string, work: (drive: OpenDrive) => Promise<Result>): Promise<Result> {
    const change = work(this.#find(driveId));
    this.#changes.add(change);
    try {
      return await change;
    } finally {
      this.#changes.delete(change);
    }
  }

  #find(driveId: string): OpenDrive {
    const served = this.#drives.get(driveId);
    if (served) return served.drive;
    throw new DriveError('NOT_FOUND', 'This drive was removed from Corvane.');
  }

  #tell(driveId: string, notice: ChangeNotice): void {
    for (const listener of this.#listeners) {
      try {
        listener(driveId, notice);
      } catch (error) {
        console.error('[nativeDrive] change listener failed', error);
      }
    }
  }
}
