import { join } from 'node:path';

/** What the program brings along beside its own files, also when it is installed. */
export const resourcesFolder = join(import.meta.dirname, '..', '..', 'resources');
