import { lstat } from 'node:fs';
import { promisify } from 'node:util';

/** By how many milliseconds the times of equal files can differ: some disks keep them no more exactly. */
export const timeTolerance = 2000;

/** What a path is, without following a link. Faster than its like among the promise functions, which counts for many files. */
export const fileStatus = promisify(lstat);
