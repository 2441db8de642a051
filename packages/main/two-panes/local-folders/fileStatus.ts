import { lstat } from 'node:fs';
import { promisify } from 'node:util';

/** What a path is, without following a link. Faster than its like among the promise functions, which counts for many files. */
export const fileStatus = promisify(lstat);
