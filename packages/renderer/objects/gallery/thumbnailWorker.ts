import { downscaleToThumbnail } from './downscaleToThumbnail.ts';

/** Makes pictures small, one after the other: several at once could take gigabytes of memory. */
let last = Promise.resolve();
self.onmessage = ({ data }: MessageEvent<Blob>) => {
  last = last.then(async () => self.postMessage(await downscaleToThumbnail(data)));
};
