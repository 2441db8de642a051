import type { PageContent } from '../pageContent.ts';
import { typeOf } from './fileType.ts';
import { explainRefusal, type Refusal, stillUnreachable, unreachable } from './refusals.ts';

/** In milliseconds, before each further try. */
const pauses = [1_000, 2_000, 5_000, 10_000, 20_000, 30_000];

interface Progress {
  /** Hears how many bytes of the file are out. */
  onProgress(sent: number): void;
  /** Hears why the file is tried again soon. */
  onPause(reason: string): void;
  signal: AbortSignal;
}

/**
 * Sends a file, and tries again by itself. All tries are for one key: if only the answer got lost, the file is there once.
 * Settles with why that failed, or nothing.
 */
export async function sendFile(
  file: File,
  key: string,
  content: PageContent,
  { onProgress, onPause, signal }: Progress,
): Promise<string | undefined> {
  let tries = 0;
  let hadProgress = false;
  while (true) {
    const refusal = await tryOnce(file, key, content, signal, (sent) => {
      hadProgress ||= sent > 0;
      onProgress(sent);
    });
    if (!refusal || signal.aborted) return undefined;
    if (!refusal.passes) return refusal.text;
    if (!(await canRead(file)))
      return 'This file cannot be read any more. It may have been moved or changed. Choose it again.';
    if (Date.now() >= Date.parse(content.endsAt)) return 'This page has expired before the file was there.';
    // By then it is no passing fault.
    const isStuck = refusal === unreachable && !hadProgress && tries > 1;
    const reason = isStuck ? stillUnreachable : refusal.text;
    const pause = pauses[tries++];
    if (!pause) return reason;
    onPause(`${reason} Trying again…`);
    await passed(pause, signal);
  }
}

/** One try. The browser takes the file from the disk while it is sent, so that its size does not matter. */
function tryOnce(
  file: File,
  key: string,
  { url, fields }: PageContent,
  signal: AbortSignal,
  onProgress: (sent: number) => void,
): Promise<Refusal | undefined> {
  const form = new FormData();
  form.append('key', key);
  form.append('Content-Type', typeOf(file));
  for (const [name, value] of Object.entries(fields)) form.append(name, value);
  // S3 ignores whatever comes behind it.
  form.append('file', file);
  return new Promise((resolve) => {
    const request = new XMLHttpRequest();
    request.open('POST', url);
    request.upload.onprogress = ({ loaded }) => onProgress(Math.min(loaded, file.size));
    request.onload = () => {
      const { status, responseText } = request;
      resolve(status >= 200 && status < 300 ? undefined : explainRefusal(status, responseText));
    };
    request.onerror = () => resolve(unreachable);
    request.onabort = () => resolve(undefined);
    signal.addEventListener('abort', () => request.abort());
    if (signal.aborted) resolve(undefined);
    else request.send(form);
  });
}

/** Browsers do not say whether the connection broke off or the file. */
async function canRead(file: File): Promise<boolean> {
  try {
    await file.slice(0, 1).arrayBuffer();
    return true;
  } catch {
    return false;
  }
}

/** Waits, and without a network until there is one. */
async function passed(pause: number, signal: AbortSignal): Promise<void> {
  await new Promise<void>((resolve) => {
    const end = () => {
      clearTimeout(timer);
      removeEventListener('online', end);
      signal.removeEventListener('abort', end);
      resolve();
    };
    const timer = setTimeout(() => navigator.onLine && end(), pause);
    addEventListener('online', end);
    signal.addEventListener('abort', end);
  });
}
