import { compareInWorker, type ReadTexts } from '../../line-diff/index.ts';
import type { LabelledTexts, TextComparison } from './compareTexts.ts';

/** Compares two texts without holding up the window, which large ones would do for seconds. */
export function compareInBackground(texts: ReadTexts<LabelledTexts>): Promise<TextComparison> {
  const worker = new Worker(new URL('./comparisonWorker.ts', import.meta.url), { type: 'module' });
  return compareInWorker(worker, texts);
}
