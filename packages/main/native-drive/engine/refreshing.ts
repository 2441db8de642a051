/*
 * Lists a drive's folders again, page by page, has the result compared with what is known, and
 * announces the folders that differ. One pass runs at a time: it takes the folders in the order of
 * listByAge, hands each finished listing to folders.apply, and starts no further listing once its
 * part of the hourly request budget is spent. The count of requests outlives a pass, so a costly
 * one leaves less for those after it in the same hour.
 */
import { extractAwsErrorCode } from '../../errors/awsErrors.ts';
import { versionOf } from '../items/fileItem.ts';
import type { DriveItem } from '../items/item.ts';
import { itemsFromListing } from '../items/itemsFromListing.ts';
import { toDriveError } from './driveError.ts';
import { addHidden } from './hiddenEntries.ts';
import type { OpenDrive } from './openDrive.ts';
import { listFolderPage } from './reading.ts';

export interface RefreshResult {
  /** How many folders were looked at. */
  checked: number;
  /** How many changes were found. */
  changed: number;
  /**
   * Folders passed over because the requests had run out; they are not among the checked ones.
   */
  skippedForBudget: number;
}

const mostPages = 10;
const budgetPerHour = 600;
/** Refreshes come every two minutes. */
const passesPerHour = 30;
const hour = 3_600_000;

/** Looks again at the folders that the operating system has listed, with so many requests in an hour. */
export class Refresher {
  readonly #drive: OpenDrive;
  readonly #budget: number;
  #isRunning = false;
  /** In milliseconds. */
  #hourStartedAt: number;
  #requests = 0;

  constructor(drive: OpenDrive, budget = budgetPerHour) {
    this.#drive = drive;
    this.#budget = budget;
    this.#hourStartedAt = drive.now.getTime();
  }

  /** Does nothing under another sign-in. Who asks for it gets what is left of the hour. */
  async refresh({ manual = false } = {}): Promise<RefreshResult> {
    const result = { checked: 0, changed: 0, skippedForBudget: 0 };
    // No await stands between this check and setting the flag, so two overlapping calls cannot
    // both get through. The second one gets zeros at once and does not wait for the first.
    if (this.#isRunning || !this.#drive.isActive) return result;
    this.#isRunning = true;
    try {
      const changedFolders = await this.#refreshFolders(result, manual);
      if (changedFolders.length > 0) this.#drive.tellChange(changedFolders);
      return result;
    } finally {
      this.#isRunning = false;
    }
  }

  async #refreshFolders(result: RefreshResult, manual: boolean): Promise<string[]> {
    const { folders, now } = this.#drive;
    // The hour is a fixed window: it starts anew with the first refresh that comes more than an
    // hour after the last start.
    if (now.getTime() - this.#hourStartedAt > hour) {
      this.#hourStartedAt = now.getTime();
      this.#requests = 0;
    }
    await folders.expire();
    const share = Math.max(10, Math.ceil(this.#budget / passesPerHour));
    // With the default budget the share is 600 / 30 = 20: a scheduled pass that starts at 50
    // requests may go on to 70, a manual one to 600. The floor of 10 helps small budgets, but the
    // limit stays within the budget.
    const most = manual ? this.#budget : Math.min(this.#budget, this.#requests + share);
    const changedFolders: string[] = [];
    for (const folderId of folders.listByAge()) {
      // Checked between folders, not between pages: at 19 of 20, a folder of 10 pages still brings
      // the count to 29. The loop goes on afterwards just to count what is left out.
      if (this.#requests >= most) {
        result.skippedForBudget++;
        continue;
      }
      const changes = await this.#relist(folderId);
      result.checked++;
      result.changed += changes;
      if (changes > 0) changedFolders.push(folderId);
    }
    return changedFolders;
  }

  /** Answers how many changes were found. A folder that cannot be listed comes first the next time. */
  async #relist(folderId: string): Promise<number> {
    const drive = this.#drive;
    const { prefix: drivePrefix } = drive.config;
    const listing = drive.listings.begin(folderId);
    const items = new Map<string, DriveItem>();
    let pages = 0;
    try {
      let token: string | undefined;
      do {
        const page = await listFolderPage(drive, drive.client(), folderId, token);
        pages++;
        const place = { drivePrefix, containerId: folderId, platform: drive.services.platform };
        const found = itemsFromListing(place, page, listing.taken);
        addHidden(listing.hidden, found.hidden);
        for (const item of found.items) {
          items.set(item.id, item);
          listing.versions.set(item.id, versionOf(item));
        }
        token = page.NextContinuationToken;
      } while (token && pages < mostPages);
      // A listing cut off after 10 pages has seen only some of the hidden entries, so it must not
      // stand for the whole folder.
      if (!token) drive.setHidden(folderId, listing.hidden);
      const { versions, touched } = listing;
      // Awaited here so that a failure is caught below and the listing does not end before the
      // changes are applied. A token left over means that items missing here may merely be on a
      // later page.
      return await drive.folders.apply({ folderId, versions, items, touched, isPartial: !!token });
    } catch (error) {
      // A failure on the first page leaves the count at 0; with 1, a folder that keeps failing
      // uses up budget too.
      pages = 1;
      const { code } = toDriveError(error, 'refreshing');
      if (code !== 'NOT_FOUND')
        console.warn('[nativeDrive] refresh failed', folderId, code, extractAwsErrorCode(error));
      return 0;
    } finally {
      this.#requests += pages;
      listing.end();
    }
  }
}
