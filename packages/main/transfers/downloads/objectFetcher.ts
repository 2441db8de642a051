import { downloadObjectResumable } from './downloadObjectResumable.ts';
import type { DownloadOptions, DownloadResult, DownloadTarget } from './downloadOptions.ts';

/** Fetches the objects of one download of many, several at a time. */
export class ObjectFetcher {
  readonly #options: Pick<DownloadOptions, 'send' | 'networkOptions' | 'signal'>;

  constructor(options: Pick<DownloadOptions, 'send' | 'networkOptions' | 'signal'>) {
    this.#options = options;
  }

  /** Does what `downloadObjectResumable` does. `onBytes` may hear of a small object all at once. */
  fetch(target: DownloadTarget, options: Pick<DownloadOptions, 'onBytes'> = {}): Promise<DownloadResult> {
    return downloadObjectResumable(target, { ...this.#options, ...options });
  }

  /** Lets go of connections and threads. */
  async close(): Promise<void> {}
}
