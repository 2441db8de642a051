/*
 * Compares texts inside the worker and lists the result's five number buffers.
 */
import { compareForWindow } from '../../../line-diff/index.ts';
import { diffTexts } from './diffTexts.ts';

compareForWindow(diffTexts, ({ left, right, rows }) =>
  [left.starts, right.starts, ...Object.values(rows)].map(({ buffer }) => buffer as ArrayBuffer),
);
