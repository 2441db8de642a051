import { type BucketFolder, sendWindowEvent } from './windowEvents.ts';

/** Goes to a folder in Browse, wherever the user is. */
export function showFolder(folder: BucketFolder): void {
  sendWindowEvent('mirelo:show-folder', folder);
}
