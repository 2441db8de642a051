import { compareInWorker, type ReadTexts } from '../../../line-diff/index.ts';
import type { TextDiff } from './diffTexts.ts';

/** Compares two texts without holding up the window, which large ones would do for seconds. */
export function diffInBackground(texts: ReadTexts): Promise<TextDiff> {
  const worker = new Worker(new URL('./diffWorker.ts', import.meta.url), { type: 'module' });
  return compareInWorker(worker, texts);
}
