import type { Door, Listener } from '@corvane/bridge/door.ts';
import { decode, encode } from '@corvane/bridge/wire.ts';
import type { Failure, FromPage, PageNotice, ToPage } from '../windows/messages.ts';
import { pathsForFiles, tellOfFiles } from './filePaths.ts';
import { inputHolder, keepManners } from './manners.ts';

type Send = (text: string) => void;

interface Waiting {
  resolve(value: unknown): void;
  reject(error: Error): void;
}

/**
 * Opens the page's door to the main process, before any script of the page runs: takes the browser's sending
 * function out of the page's reach and leaves a receiving one, which can only bring something to this page.
 */
export function openDoor(sendName: string, receiveName: string, hasDeveloperTools: boolean): Door {
  const globals = globalThis as unknown as Record<string, Send>;
  const sendText = globals[sendName]!;
  delete globals[sendName];
  const send = (message: FromPage) => sendText(encode(message));
  const notify = (notice: PageNotice) => send(['notice', notice]);

  const waiting = new Map<number, Waiting>();
  const listeners = new Map<string, Listener[]>();
  let lastId = 0;

  const receive = (text: string) => {
    const message = decode(text) as ToPage;
    if (message[0] === 'event') {
      const [, channel, values] = message;
      for (const listener of [...(listeners.get(channel) ?? [])])
        report(() => listener(...(values as never[])));
      return;
    }
    if (message[0] === 'covered') {
      holdInput(message[1]);
      return;
    }
    const [outcome, id, value] = message;
    const request = waiting.get(id);
    waiting.delete(id);
    if (outcome === 'failure') request?.reject(asError(value));
    else request?.resolve(message[3] ? withBlobs(value as object, message[3]) : value);
  };
  Object.defineProperty(globalThis, receiveName, { value: receive });

  const holdInput = inputHolder();
  if (window === window.top) keepManners(notify, hasDeveloperTools);
  tellOfFiles(notify);

  return {
    invoke(channel, input) {
      return new Promise((resolve, reject) => {
        const id = ++lastId;
        send(['request', id, channel, input]);
        waiting.set(id, { resolve, reject });
      });
    },
    on(channel, listener) {
      listeners.set(channel, [...(listeners.get(channel) ?? []), listener]);
    },
    off(channel, listener) {
      const registered = listeners.get(channel) ?? [];
      const index = registered.indexOf(listener);
      if (index >= 0) listeners.set(channel, registered.toSpliced(index, 1));
    },
    pathsForFiles,
  };
}

/** The reply with those of its fields that are Blobs. */
async function withBlobs(reply: object, blobs: Readonly<Record<string, readonly string[]>>): Promise<object> {
  const fields = Object.entries(blobs).map(async ([field, paths]) => [field, await fetchBlob(paths)]);
  return { ...reply, ...Object.fromEntries(await Promise.all(fields)) };
}

async function fetchBlob(paths: readonly string[]): Promise<Blob> {
  const pieces: Blob[] = [];
  for (const path of paths) pieces.push(await (await fetch(path)).blob());
  return new Blob(pieces, { type: pieces[0]!.type });
}

function asError({ name, message, code }: Failure): Error {
  const error = new Error(message);
  error.name = name;
  return code === undefined ? error : Object.assign(error, { code });
}

/** Runs a listener so that its failure reaches the page's error handling and not the other listeners. */
function report(run: () => void): void {
  try {
    run();
  } catch (error) {
    reportError(error);
  }
}
