import type { IncomingMessage } from 'node:http';
import { onWakeUp } from '../../async/onWakeUp.ts';
import { Retries, type Sleep } from '../../async/transientRetry.ts';
import type { NetworkSettings } from '../../connections/index.ts';
import { defaultFreeBytes } from '../../disk/freeBytes.ts';
import { isSameETag } from '../../s3/eTags.ts';
import type { PartialFile } from '../downloads/partialFile.ts';
import { bootedAt } from '../downloads/resumeState.ts';
import { fetchUrlStream, type SourceAnswer } from './fetchUrlStream.ts';
import { filterHeaders, type RequestHeaders } from './requestHeaders.ts';
import { explainConnectionFailure, isTerminalUrlSourceError, SourceFailure } from './sourceFailure.ts';
import { ensureSpoolCapacity, openSpool } from './spoolFile.ts';
import type { UrlSpoolRecord } from './spoolRecord.ts';

/** When nothing comes for so many seconds, the connection is lost. */
const longestSilence = 60;

export interface SourceServices {
  network: Pick<NetworkSettings, 'networkOptionsSnapshot'>;
  sleep?: Sleep | undefined;
  freeBytes?: ((folder: string) => Promise<number | undefined>) | undefined;
  watchSleep?: typeof onWakeUp | undefined;
}

interface SpoolFilling extends SourceServices {
  /** The upload's record, which `save` changes. */
  record: Readonly<UrlSpoolRecord>;
  save(changes: Partial<UrlSpoolRecord>): void;
  spoolPath: string;
  signal: AbortSignal;
  /** Hears how much is there: at the start, and whenever something comes. */
  onLength(length: number): void;
  /** Hears that there is no network. */
  onOffline(): void;
}

/** Fetches what is missing of a source into its spool, and answers how long the whole is. */
export async function fillSpool(filling: SpoolFilling): Promise<number> {
  const { record, save, spoolPath, signal, sleep, onLength } = filling;
  const file = await openSpool(spoolPath, record, {
    onBytes: () => onLength(file.length),
    onFlushed: (flushedBytes) => noteFlushed(filling, flushedBytes),
  });
  try {
    const flushedBytes = Math.min(record.flushedBytes, file.length);
    save({ status: 'downloading', sourceError: undefined, flushedBytes, bootedAt: bootedAt() });
    onLength(file.length);
    const retries = new Retries({
      firstWait: 500,
      isTransient: (error) => !isTerminalUrlSourceError(error),
      sleep,
      signal,
      // A server that has not sent anything yet may be a mistyped one.
      get onOffline() {
        return file.length > 0 ? filling.onOffline : undefined;
      },
    });
    let farthest = file.length;
    while (file.length !== record.expectedBytes) {
      try {
        await receiveRest(file, filling);
      } catch (error) {
        if (file.length > farthest) retries.progressed();
        farthest = Math.max(farthest, file.length);
        await retries.next(error);
      }
    }
    return file.length;
  } finally {
    try {
      await file.flush();
    } finally {
      await file.close();
    }
  }
}

/** A note that fails only means that more has to come again after a power cut. */
function noteFlushed({ record, save }: SpoolFilling, flushedBytes: number): void {
  if (flushedBytes === record.flushedBytes) return;
  try {
    save({ flushedBytes });
  } catch (error) {
    console.warn('[urlUploadService] Could not note how much of a source is on the disk', error);
  }
}

/** Asks once for what is missing. It may turn out that all of it has to come anew. */
async function receiveRest(file: PartialFile, filling: SpoolFilling): Promise<void> {
  const { record, save, spoolPath, network, signal } = filling;
  const { freeBytes = defaultFreeBytes, watchSleep = onWakeUp } = filling;
  const lost = new AbortController();
  const lose = (message: string) => lost.abort(new Error(message));
  const endWatch = watchSleep(() =>
    lose('The computer has slept, and the connection to the source is lost.'),
  );
  try {
    const condition = conditionOf(record);
    if (!condition) await file.empty();
    const answer = await fetchUrlStream(record.url, {
      headers: headersFor(record, file.length, condition),
      network,
      signal: AbortSignal.any([signal, lost.signal]),
    });
    if (!(await isContinued(answer, file, filling))) return;
    const { expectedBytes } = record;
    const ensureCapacity = (missing?: number) => ensureSpoolCapacity(spoolPath, missing, freeBytes);
    if (expectedBytes !== undefined) await ensureCapacity(expectedBytes - file.length);
    const onSilence = () => lose(`The source has sent nothing for ${longestSilence} seconds.`);
    for await (const chunk of watchSilence(answer.body, onSilence)) {
      if (expectedBytes === undefined) await ensureCapacity();
      await file.append(chunk);
      if (expectedBytes !== undefined && file.length > expectedBytes) break;
    }
    const { length } = file;
    if (expectedBytes === undefined) save({ expectedBytes: length });
    else if (length !== expectedBytes) {
      if (length > expectedBytes) await file.empty();
      throw new Error(`Source ended at ${length} bytes; expected ${expectedBytes}`);
    }
  } catch (error) {
    if (error instanceof SourceFailure && error.statusCode === 416) {
      const [, size] = /^bytes \*\/(\d+)$/i.exec(error.contentRange ?? '') ?? [];
      if (Number(size) === file.length) return save({ expectedBytes: file.length });
      await file.empty();
    }
    throw lost.signal.aborted ? lost.signal.reason : explainConnectionFailure(error);
  } finally {
    endWatch();
    // Whatever still comes is not wanted.
    lost.abort();
  }
}

/** What the rest must belong to. Nothing when the source has not said it: then nobody could tell. */
function conditionOf({ etag, lastModified }: UrlSpoolRecord): string | undefined {
  // A weak ETag stays when only a few bytes change.
  return etag && !etag.startsWith('W/') ? etag : lastModified;
}

/** What the user may have copied from a browser, and would bring something else than the whole file as it is. */
const neverSent = ['range', 'if-range', 'accept-encoding'];

function headersFor(record: UrlSpoolRecord, start: number, condition: string | undefined): RequestHeaders {
  const headers = filterHeaders(record.headers ?? {}, (name) => !neverSent.includes(name));
  return start > 0 && condition ? { ...headers, Range: `bytes=${start}-`, 'If-Range': condition } : headers;
}

/** Takes in what the source says of itself. Answers false when this is the rest of another file. */
async function isContinued(
  answer: SourceAnswer,
  file: PartialFile,
  { record, save }: SpoolFilling,
): Promise<boolean> {
  const { etag, lastModified, contentType, contentEncoding } = answer;
  const isRange = answer.statusCode === 206;
  const [, start, total] = /^bytes (\d+)-\d+\/(\d+|\*)$/i.exec(answer.contentRange ?? '') ?? [];
  const size = total === '*' ? undefined : Number(total);
  // Some servers send ranges that nobody has asked for.
  if (!isRange || start === '0') {
    await file.empty();
    const expectedBytes = isRange ? size : answer.contentLength;
    save({ etag, lastModified, contentType, contentEncoding, expectedBytes });
    return true;
  }
  if (start === undefined || Number(start) !== file.length) {
    throw new Error('Source returned an invalid Content-Range for resume');
  }
  const expectedBytes = size ?? record.expectedBytes;
  const isSame =
    expectedBytes === (record.expectedBytes ?? expectedBytes) &&
    (etag && record.etag
      ? isSameETag(etag, record.etag)
      : (lastModified ?? record.lastModified) === record.lastModified);
  if (!isSame) {
    await file.empty();
    save({ expectedBytes: undefined });
    return false;
  }
  save({
    etag: etag ?? record.etag,
    lastModified: lastModified ?? record.lastModified,
    contentType: contentType ?? record.contentType,
    expectedBytes,
  });
  return true;
}

/** The chunks of an answer. The first of them may take long. */
async function* watchSilence(body: IncomingMessage, onSilence: () => void): AsyncGenerator<Buffer> {
  let silence: NodeJS.Timeout | undefined;
  try {
    for await (const chunk of body) {
      clearTimeout(silence);
      yield chunk;
      silence = setTimeout(onSilence, longestSilence * 1000);
    }
  } finally {
    clearTimeout(silence);
  }
}
