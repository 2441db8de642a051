import { join } from 'node:path';

/** What the build has made for the program's windows. */
export const buildFolder = join(import.meta.dirname, '..', '..', 'build');
