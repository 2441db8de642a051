import { randomBytes } from 'node:crypto';
import type { TakenNames } from '../items/itemsFromListing.ts';
import type { ChangeHistory } from '../state/changeHistory.ts';
import { DriveError } from './driveError.ts';
import type { HiddenEntries } from './hiddenEntries.ts';

/** A listing of a folder that comes page by page. */
interface PendingListing {
  containerId: string;
  /** Where S3 goes on. */
  token?: string | undefined;
  /** Of its items so far. */
  versions: Map<string, string>;
  taken: TakenNames;
  hidden: HiddenEntries;
  /** The items that have changed since it began. */
  touched: Set<string>;
  /** In milliseconds. */
  startedAt: number;
  /** To be called when it has ended. */
  end(): void;
}

const most = 32;
/** In milliseconds. */
const longest = 15 * 60 * 1000;

/** The listings whose next pages the operating system may ask for. */
export class PendingListings {
  readonly #history: ChangeHistory;
  readonly #byCursor = new Map<string, PendingListing>();

  constructor(history: ChangeHistory) {
    this.#history = history;
  }

  begin(containerId: string): PendingListing {
    const touched = new Set<string>();
    return {
      ...{ containerId, touched, versions: new Map(), taken: new Map(), hidden: { count: 0 } },
      startedAt: Date.now(),
      end: this.#history.watch((id) => touched.add(id)),
    };
  }

  /** Answers the cursor that asks for the next page, once. */
  keep(listing: PendingListing): string {
    const cursor = randomBytes(12).toString('hex');
    this.#byCursor.set(cursor, listing);
    const oldest = Date.now() - longest;
    for (const [other, { startedAt }] of this.#byCursor)
      if (startedAt < oldest || this.#byCursor.size > most) this.#take(other)?.end();
    return cursor;
  }

  goOn(cursor: string, containerId: string): PendingListing {
    const listing = this.#take(cursor);
    if (listing?.containerId === containerId) return listing;
    listing?.end();
    throw new DriveError('BAD_REQUEST', 'This listing expired; start again.');
  }

  clear(): void {
    for (const cursor of this.#byCursor.keys()) this.#take(cursor)?.end();
  }

  #take(cursor: string): PendingListing | undefined {
    const listing = this.#byCursor.get(cursor);
    this.#byCursor.delete(cursor);
    return listing;
  }
}
