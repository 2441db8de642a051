import type { TextComparison, TextPair } from './compareTexts.ts';

/** Two texts in UTF-8. */
export interface ReadTexts<Content = Blob> extends Omit<TextPair, 'older' | 'newer'> {
  older: Content;
  newer: Content;
}

/** Compares two texts without holding up the window, which large ones would do for seconds. */
export async function compareInBackground(texts: ReadTexts): Promise<TextComparison> {
  const older = await texts.older.arrayBuffer();
  const newer = await texts.newer.arrayBuffer();
  const worker = new Worker(new URL('./comparisonWorker.ts', import.meta.url), { type: 'module' });
  try {
    return await new Promise((resolve, reject) => {
      worker.onmessage = ({ data }: MessageEvent<TextComparison>) => resolve(data);
      worker.onerror = ({ message }) => reject(new Error(message || "Couldn't compare the texts."));
      worker.postMessage({ ...texts, older, newer } satisfies ReadTexts<ArrayBuffer>, [older, newer]);
    });
  } finally {
    worker.terminate();
  }
}
