import type { S3Vectors } from '@aws-sdk/client-s3vectors';
import type { IndexAddress, IndexShape } from '@corvane/bridge/workbench/vectors.ts';
import { inLanes } from '../../../async/inLanes.ts';
import { withTransientRetry } from '../../../async/transientRetry.ts';
import { addressOf } from '../addressOf.ts';
import { stringifyWhole } from '../longNumbers.ts';
import { vectorsIn } from './vectorFile.ts';
import type { WholeVector } from './vectorLine.ts';

/** Asks S3 Vectors for who began the transfer, with the keys of that moment. */
export type AskVectors = <Reply>(work: (client: S3Vectors) => Promise<Reply>) => Promise<Reply>;

export interface Transfer {
  ask: AskVectors;
  index: IndexAddress;
  shape: IndexShape;
  signal: AbortSignal;
  /** Hears how many vectors have come across. */
  onProgress: (vectors: number) => void;
}

/**
 * AWS takes 500 vectors and 20 MiB at once. But the client takes longer to put so much together than anybody wants to wait for the
 * next click, so fewer bytes go at once.
 */
const most = { vectors: 500, bytes: 2 * 1024 * 1024 };

/** No number is longer in JSON, with its comma. */
const longestNumber = 25;

/**
 * Puts the vectors of a file that was looked through into an index, and answers how many. One after which it did not come to its
 * end can simply be begun again: each vector takes the place of the same one.
 */
export async function importVectors(
  path: string,
  { ask, index, shape, signal, onProgress }: Transfer,
): Promise<number> {
  let written = 0;
  await inLanes(4, inBatches(vectorsIn(path, shape), shape.dimension), async (vectors) => {
    signal.throwIfAborted();
    const put = (client: S3Vectors) =>
      client.putVectors({ ...addressOf(index), vectors: vectors as never }, { abortSignal: signal });
    // AWS takes only so many a second.
    await withTransientRetry(() => ask(put), { signal, maxAttempts: 8 });
    written += vectors.length;
    onProgress(written);
  });
  return written;
}

async function* inBatches(vectors: AsyncIterable<WholeVector>, dimension: number) {
  let batch: WholeVector[] = [];
  let bytes = 0;
  for await (const vector of vectors) {
    const { key, metadata } = vector;
    const size = dimension * longestNumber + Buffer.byteLength(stringifyWhole([key, metadata])) + 100;
    if (batch.length === most.vectors || bytes + size > most.bytes) {
      yield batch;
      batch = [];
      bytes = 0;
    }
    batch.push(vector);
    bytes += size;
  }
  if (batch.length > 0) yield batch;
}
