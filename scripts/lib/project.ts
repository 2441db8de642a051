import { join } from 'node:path';

/** The project's folder. */
export const root = join(import.meta.dirname, '..', '..');

/** For what the scripts make and may lose: test programs, the demo's data, results. */
export const cache = join(root, '.cache');
