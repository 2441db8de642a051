import type { Thumbnail } from './downscaleToThumbnail.ts';

/** Who waits for the worker, which answers in the order in which it was asked. */
const waiting: PromiseWithResolvers<Thumbnail>[] = [];
let worker: Worker | undefined;

/** Makes a picture small without holding up the window, which decoding a large one would do for half a second. */
export function downscaleInBackground(content: Blob): Promise<Thumbnail> {
  worker ??= startWorker();
  const result = Promise.withResolvers<Thumbnail>();
  waiting.push(result);
  worker.postMessage(content);
  return result.promise;
}

function startWorker(): Worker {
  const started = new Worker(new URL('./thumbnailWorker.ts', import.meta.url), { type: 'module' });
  started.onmessage = ({ data }: MessageEvent<Thumbnail>) => waiting.shift()?.resolve(data);
  started.onerror = ({ message }) => {
    worker = undefined;
    started.terminate();
    for (const { reject } of waiting.splice(0)) reject(new Error(message || "Couldn't load the thumbnail"));
  };
  return started;
}
