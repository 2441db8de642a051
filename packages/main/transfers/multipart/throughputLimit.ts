import { type Readable, Transform, type TransformCallback } from 'node:stream';

const longestWait = 60_000;

/** Lets so many bytes pass per second, counted from the first on. */
export class ThroughputLimitedStream extends Transform {
  readonly #bytesPerSecond: number;
  #bytesPassed = 0;
  #startedAt: number | undefined;
  #timer: NodeJS.Timeout | undefined;

  /** 0 is no limit, and so is any other number that makes no sense as one. */
  constructor(bytesPerSecond: number) {
    super();
    this.#bytesPerSecond = isLimit(bytesPerSecond) ? bytesPerSecond : Number.POSITIVE_INFINITY;
  }

  override _transform(chunk: Buffer, _encoding: BufferEncoding, passOn: TransformCallback): void {
    const now = performance.now();
    this.#startedAt ??= now;
    this.#bytesPassed += chunk.length;
    const wait = (this.#bytesPassed / this.#bytesPerSecond) * 1000 - (now - this.#startedAt);
    if (wait <= 0) passOn(null, chunk);
    else this.#timer = setTimeout(() => passOn(null, chunk), Math.min(wait, longestWait));
  }

  /** What still waits is dropped. */
  override _destroy(error: Error | null, done: (error?: Error | null) => void): void {
    clearTimeout(this.#timer);
    super._destroy(error, done);
  }
}

/** The source itself when there is no limit. When the source fails, so does what comes back. */
export function maybeThrottle(source: Readable, bytesPerSecond: number | undefined): Readable {
  if (!isLimit(bytesPerSecond)) return source;
  const limited = new ThroughputLimitedStream(bytesPerSecond);
  source.on('error', (error) => limited.destroy(error));
  return source.pipe(limited);
}

function isLimit(bytesPerSecond: number | undefined): bytesPerSecond is number {
  return Number.isFinite(bytesPerSecond) && Number(bytesPerSecond) > 0;
}
