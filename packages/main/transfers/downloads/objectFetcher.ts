import { plainMd5FromETag } from '../../s3/eTags.ts';
import { downloadObjectResumable } from './downloadObjectResumable.ts';
import type { DownloadOptions, DownloadResult, DownloadTarget } from './downloadOptions.ts';
import { LearnedRequests } from './learnedRequests.ts';
import { partialPathFor } from './partialPaths.ts';
import { longestWholeObject } from './receiving/limits.ts';
import { ObjectReceivers } from './receiving/objectReceivers.ts';

type FetcherOptions = Pick<
  DownloadOptions,
  'send' | 'networkOptions' | 'signal' | 'transformBody' | 'longestOffline'
>;

/**
 * Fetches the objects of one download of many, several at a time. A thread takes the small ones, at a fraction of the
 * cost. Whatever does not succeed there at once is fetched like any other object, with all its retries and errors.
 */
export class ObjectFetcher {
  readonly #options: FetcherOptions;
  readonly #requests = new LearnedRequests();
  readonly #receivers: ObjectReceivers;

  constructor(options: FetcherOptions) {
    this.#options = { ...options, send: this.#requests.watch(options.send) };
    this.#receivers = new ObjectReceivers(options.networkOptions?.extraCa);
    options.signal?.addEventListener('abort', () => this.#receivers.stop());
  }

  /** Does what `downloadObjectResumable` does. `onBytes` may hear of a small object all at once. */
  async fetch(
    target: DownloadTarget,
    options: Pick<DownloadOptions, 'onResume' | 'onBytes' | 'onFlushed' | 'onOffline'> = {},
  ): Promise<DownloadResult> {
    const result = await this.#fetchWhole(target, options);
    if (result) return result;
    try {
      return await downloadObjectResumable(target, { ...this.#options, ...options });
    } finally {
      this.#requests.endWaiting();
    }
  }

  /** Lets go of connections and threads. */
  async close(): Promise<void> {
    await this.#receivers.close();
  }

  async #fetchWhole(
    target: DownloadTarget,
    { onBytes }: Pick<DownloadOptions, 'onBytes'>,
  ): Promise<DownloadResult | undefined> {
    const { size, eTag, isETagNoMd5, finalPath, mode, isLasting } = target;
    const { signal, transformBody, networkOptions = { sources: [] } } = this.#options;
    const { proxyEnv, allowSelfSigned } = networkOptions;
    if (!eTag || size > longestWholeObject || proxyEnv || allowSelfSigned || transformBody) return undefined;
    const request = await this.#requests.make(target);
    if (!request || signal?.aborted) return undefined;

    const md5 = isETagNoMd5 ? undefined : plainMd5FromETag(eTag);
    const object = { request, size, md5, partialPath: partialPathFor(finalPath), finalPath, mode, isLasting };
    const { verification, metadata } = await this.#receivers.receive(object, (length) => onBytes?.(length));
    if (!verification) {
      this.#requests.failed();
      return undefined;
    }
    this.#requests.succeeded();
    return { bytes: size, verification, metadata, resumedFromOffset: 0, attempts: 1 };
  }
}
