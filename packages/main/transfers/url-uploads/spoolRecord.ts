import type { Owner } from '@corvane/bridge/connections/owner.ts';

/**
 * An upload from an address of the web. Its source is first fetched into a file of Corvane's own, the spool, which is
 * then uploaded like any other. The record lets both go on after a restart. Times are ISO texts in UTC.
 */
export interface UrlSpoolRecord extends Owner {
  /** Tells the upload from all others, and names its spool. */
  id: string;
  bucketName: string;
  s3Key: string;
  region: string;
  /** The whole address. It stands nowhere else, as its query may be the key to the file. */
  url: string;
  /** Sent to the address's server only. */
  headers?: Record<string, string> | undefined;
  status: UrlSpoolStatus;
  /** Why the source was given up. */
  sourceError?: string | undefined;
  /** The source's server wants another address, or other headers. */
  needsLink?: true | undefined;
  /** The user wants to keep an object that has come since. */
  onlyIfFree: boolean;
  /** The size of the source in bytes, once it has told. */
  expectedBytes?: number | undefined;
  /** So many bytes of the spool outlast a power cut. */
  flushedBytes: number;
  /** The start of the computer by which the spool was last written, as `bootedAt` answers it. */
  bootedAt?: number | undefined;
  etag?: string | undefined;
  lastModified?: string | undefined;
  contentType?: string | undefined;
  contentEncoding?: string | undefined;
  createdAt: string;
  updatedAt: string;
}

export type UrlSpoolStatus =
  /** The source is being fetched, or was when the program ended. */
  | 'downloading'
  /** Only the user goes on with it, who has paused it or is to decide whether it replaces an object. */
  | 'paused'
  /** All of the source is there. */
  | 'staged'
  /** The source has refused; what has come is kept for the user's next try. */
  | 'source-error'
  /** The last two are about to be removed, and nothing takes them up again. */
  | 'completed'
  | 'canceled';

/** Where the records are kept. They are the caller's own: changing one changes nothing here. */
export interface UrlSpoolRecords {
  /** The owner's upload to this key. There is at most one. */
  find(place: { bucketName: string; s3Key: string }, owner: Owner): UrlSpoolRecord | undefined;
  get(id: string): UrlSpoolRecord | undefined;
  /** The records that can be read now. */
  list(): UrlSpoolRecord[];
  /** Nothing while the keyring is locked. Those that it has no key for are lost, unless it gets that back. */
  listIfUnlocked(): UrlSpoolRecord[] | undefined;
  /**
   * Takes the place of any other record for the owner's same object, whose spool goes. Fails when it cannot be written,
   * as while the keyring is locked; then what was there before still counts.
   */
  save(record: UrlSpoolRecord): void;
  /** Writes down that the upload is over, before anything is cleaned up. */
  markTerminal(id: string, status: 'completed' | 'canceled'): void;
  /** Removes the spool, then the record. */
  remove(id: string): void;
  /** Gives up the records that the keyring has no key for, with their spools. */
  removeLost(): void;
  spoolPathOf(id: string): string;
  /** Whether a path is the spool of any record, or may be that of one that cannot be read. */
  isSpoolPath(path: string): boolean;
}
