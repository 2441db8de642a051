import type { TextComparison, TextPair } from './compareTexts.ts';

/** Compares two texts without holding up the window, which large ones would do for seconds. */
export async function compareInBackground(texts: TextPair): Promise<TextComparison> {
  const worker = new Worker(new URL('./comparisonWorker.ts', import.meta.url), { type: 'module' });
  try {
    return await new Promise((resolve, reject) => {
      worker.onmessage = ({ data }: MessageEvent<TextComparison>) => resolve(data);
      worker.onerror = ({ message }) => reject(new Error(message || "Couldn't compare the texts."));
      worker.postMessage(texts);
    });
  } finally {
    worker.terminate();
  }
}
