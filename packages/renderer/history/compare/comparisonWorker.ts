import type { ReadTexts } from './compareInBackground.ts';
import { compareTexts } from './compareTexts.ts';

// A mark at the beginning may be all that differs.
const decoder = new TextDecoder('utf-8', { ignoreBOM: true });

self.onmessage = ({ data }: MessageEvent<ReadTexts<ArrayBuffer>>) => {
  const [older, newer] = [decoder.decode(data.older), decoder.decode(data.newer)];
  self.postMessage(compareTexts({ ...data, older, newer }));
};
