import type { GetObjectCommandOutput } from '@aws-sdk/client-s3';
import { defaultTrustedCertificates } from '../../connections/index.ts';
import { hasCode } from '../../errors/awsErrors.ts';
import type { DownloadOptions, DownloadTarget } from './downloadOptions.ts';
import type { PartialFile } from './partialFile.ts';
import { RangeRequests } from './rangeRequests.ts';
import { askedCount, longestWholeObject, receivedCount, shortestRange } from './receiving/limits.ts';
import { leftToClient } from './receiving/messages.ts';
import { isFar, nextLength } from './receiving/rangeLength.ts';
import { RangeReceiver } from './receiving/rangeReceiver.ts';

export interface RangesOptions extends Pick<DownloadOptions, 'send' | 'signal'> {
  target: DownloadTarget;
  file: PartialFile;
  /** Certificates, as PEM, that are trusted beside the usual ones. */
  extraCa?: string[] | undefined;
  /** Whether a storage far away may be asked for more ranges at once than are received. */
  mayAskAhead: boolean;
}

/** Whether so much is missing that it is worth several connections. */
export function isWorthRanges(missingBytes: number): boolean {
  return missingBytes > longestWholeObject;
}

/**
 * Receives what is missing of an object over several connections at once. Answers what the storage has said of the
 * object, or nothing when the SDK's own data path is needed after all: for a storage that ignores ranges, for example.
 */
export async function receiveRanges(options: RangesOptions): Promise<GetObjectCommandOutput | undefined> {
  const { target, file, signal, extraCa = [], mayAskAhead } = options;
  const ca = [...defaultTrustedCertificates(), ...extraCa];
  const receiver = new RangeReceiver({ fd: file.fd, position: file.length, ca }, (length) =>
    file.grown(length),
  );
  const requests = new RangeRequests(target, options, receiver);
  const stop = () => void receiver.stop();
  signal?.addEventListener('abort', stop);
  if (signal?.aborted) stop();
  let next = file.length;
  let length = shortestRange;
  /** The shortest wait for an answer so far, in milliseconds. */
  let distance = Number.POSITIVE_INFINITY;
  /** Ranges are asked for before there is a place for them. */
  let asksAhead = false;

  const receiveByTurns = async (): Promise<void> => {
    while (next < target.size) {
      const turn = await receiver.takeTurn();
      const range = { start: next, end: Math.min(next + length, target.size) };
      const size = range.end - next;
      next = range.end;
      const place = receiver.takePlace();
      if (!asksAhead) await place;
      const startedAt = performance.now();
      while (range.start < range.end) {
        const { received, waited } = await requests.get(range, place);
        range.start += received;
        distance = Math.min(distance, waited);
      }
      const arrived = { size, time: performance.now() - startedAt, distance };
      length = nextLength(length, arrived);
      receiver.giveBack(turn, await place);
      if (mayAskAhead && !asksAhead && isFar(arrived)) {
        asksAhead = true;
        await receiveSideBySide(askedCount - receivedCount + 1);
      }
    }
  };
  const receiveSideBySide = (count: number) => Promise.all(Array.from({ length: count }, receiveByTurns));
  try {
    await receiveSideBySide(receivedCount);
    return requests.output;
  } catch (error) {
    if (hasCode(error, leftToClient)) return undefined;
    throw error;
  } finally {
    signal?.removeEventListener('abort', stop);
    await receiver.stop();
  }
}
