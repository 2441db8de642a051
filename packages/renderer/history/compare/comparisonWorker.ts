/*
 * Runs `compareTexts` in a web worker, away from the window's thread.
 */
import { compareForWindow } from '../../line-diff/index.ts';
import { compareTexts } from './compareTexts.ts';

compareForWindow(compareTexts);
