/*
 * Lends one object fetcher to overlapping and closely following pieces of work. The fetcher sits
 * in a record that counts its users; a new one is opened when there is no record or the owner has
 * changed. The last user starts a ten-second timer, and the next one stops it.
 */
import type { Owner } from '@corvane/bridge/connections/owner.ts';
import { isSameOwner } from '../../connections/index.ts';
import type { ObjectFetcher } from '../../transfers/index.ts';
import type { DriveServices } from './driveServices.ts';

/** In milliseconds. */
const longestIdle = 10_000;

interface Open {
  fetcher: ObjectFetcher;
  owner: Owner | undefined;
  users: number;
  idle?: NodeJS.Timeout;
}

/** One fetcher for files that are opened shortly after each other: it keeps its threads and connections for them. */
export class SharedFetcher {
  readonly #services: Pick<DriveServices, 'transfers' | 'identity'>;
  readonly #end = new AbortController();
  #open: Open | undefined;

  constructor(services: Pick<DriveServices, 'transfers' | 'identity'>) {
    this.#services = services;
  }

  async use<Result>(work: (fetcher: ObjectFetcher) => Promise<Result>): Promise<Result> {
    const { transfers, identity } = this.#services;
    const owner = identity.currentOwner();
    // This only detaches the record: work still running for the former owner keeps its fetcher,
    // and new work gets another.
    if (this.#open && !isSameOwner(this.#open.owner ?? {}, owner)) this.#letGo(this.#open);
    this.#open ??= { fetcher: transfers.openFetcher(this.#end.signal), owner, users: 0 };
    const open = this.#open;
    open.users++;
    clearTimeout(open.idle);
    try {
      return await work(open.fetcher);
    } finally {
      open.users--;
      // A record detached meanwhile gets no timer. Of two users left on it, the first closes
      // nothing and the second closes the fetcher.
      if (open !== this.#open) this.#letGo(open);
      else if (open.users === 0) open.idle = setTimeout(() => this.#letGo(open), longestIdle).unref();
    }
  }

  /** Breaks off what runs. */
  close(): void {
    this.#end.abort();
    if (this.#open) this.#letGo(this.#open);
  }

  /** It closes once nobody uses it any more. */
  #letGo(open: Open): void {
    clearTimeout(open.idle);
    if (this.#open === open) this.#open = undefined;
    if (open.users === 0) void open.fetcher.close();
  }
}
