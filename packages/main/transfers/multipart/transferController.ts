import type { Stream } from 'node:stream';
import { MultipartStoppedError, type StopMode } from './errors.ts';

type Destroyable = Stream & { destroy(error?: Error): unknown };

/** Pauses or cancels one transfer: its requests and its streams end at once. */
export class MultipartTransferController {
  readonly #abort = new AbortController();
  readonly #streams = new Set<Destroyable>();
  #requestedStop: StopMode | undefined;

  /** For every request of the transfer. */
  get signal(): AbortSignal {
    return this.#abort.signal;
  }

  get requestedStop(): StopMode | undefined {
    return this.#requestedStop;
  }

  /** A pause can still become a cancel, but a cancel is final. */
  stop(mode: StopMode): void {
    if (this.#requestedStop === 'cancel') return;
    this.#requestedStop = mode;
    this.#abort.abort();
    for (const stream of this.#streams) {
      try {
        stream.destroy(new MultipartStoppedError(mode));
      } catch {
        // The stream's request has been aborted all the same.
      }
    }
    this.#streams.clear();
  }

  /** Ends the stream when the transfer is stopped. The returned function ends that. */
  track(stream: Destroyable): () => void {
    this.#streams.add(stream);
    return () => this.#streams.delete(stream);
  }

  throwIfStopped(): void {
    if (this.#requestedStop) throw new MultipartStoppedError(this.#requestedStop);
  }
}
