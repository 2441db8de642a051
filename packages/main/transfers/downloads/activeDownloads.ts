import { sep } from 'node:path';
import { withinTime } from '../../async/withinTime.ts';

/** Who stops a download: the user with Cancel, or the end of the window, the program or the session. */
type StopReason = 'user' | 'shutdown';

type Cancel = (reason: StopReason) => void;

/** What the user hears when `takeDestination` finds a place taken. */
export const destinationTaken =
  'Another download is still writing there. Wait for it to end, or choose another place.';

/** How long a logout waits for downloads to end, in milliseconds. */
const longestStop = 30_000;

/** The downloads under way, so that they can be asked about and stopped. */
export class ActiveDownloads {
  readonly #running = new Map<string, { cancel: Cancel; ended: PromiseWithResolvers<void> }>();
  readonly #idsByTag = new Map<string, string>();
  readonly #destinations = new Set<string>();
  #lastId = 0;

  /** Answers the id under which the download is known until `endDownload`. */
  beginDownload(cancel: Cancel): string {
    const id = `dl_${++this.#lastId}`;
    this.#running.set(id, { cancel, ended: Promise.withResolvers() });
    return id;
  }

  endDownload(id: string): void {
    for (const [tag, tagged] of this.#idsByTag) if (tagged === id) this.#idsByTag.delete(tag);
    this.#running.get(id)?.ended.resolve();
    this.#running.delete(id);
  }

  /** Gives a running download a name of the caller's. */
  tagDownload(id: string, tag: string): void {
    if (this.#running.has(id)) this.#idsByTag.set(tag, id);
  }

  /** Stops the download of that name for the user; answers whether there was one. */
  cancelDownloadByTag(tag: string): boolean {
    const running = this.#running.get(this.#idsByTag.get(tag) ?? '');
    if (running) tryTo(running.cancel, 'user');
    return running !== undefined;
  }

  hasActiveDownloads(): boolean {
    return this.#running.size > 0;
  }

  /** Stops all, for the end of the window, the program or the session. Answers how many there were. */
  cancelAllDownloads(): number {
    const all = [...this.#running.values()];
    for (const { cancel } of all) tryTo(cancel, 'shutdown');
    return all.length;
  }

  /** Takes a file, or a folder with all that is in it, for one download; answers whether no other one writes there. */
  takeDestination(place: string): boolean {
    const holds = (outer: string, inner: string) => `${inner}${sep}`.startsWith(`${outer}${sep}`);
    const isFree = [...this.#destinations].every((taken) => !holds(taken, place) && !holds(place, taken));
    if (isFree) this.#destinations.add(place);
    return isFree;
  }

  leaveDestination(place: string): void {
    this.#destinations.delete(place);
  }

  /** For the background work of a session: a logout ends them all, and goes on when nothing is written any more. */
  readonly isActive = () => this.hasActiveDownloads();

  readonly stop = async (): Promise<void> => {
    const ended = [...this.#running.values()].map((running) => running.ended.promise);
    this.cancelAllDownloads();
    await withinTime(Promise.all(ended), longestStop, 'A download did not stop');
  };
}

function tryTo(cancel: Cancel, reason: StopReason): void {
  try {
    cancel(reason);
  } catch (error) {
    console.error('[downloads] A download could not be stopped', error);
  }
}
