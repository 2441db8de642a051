import { createHash } from 'node:crypto';

/** Under this name a renamed object tells where it was before, so that later runs and other computers know it again. */
export const renameNote = 'mirelo-rename-source';

export function renameNoteOf(key: string, eTag: string | undefined): string {
  return createHash('sha256').update(`${key}\0${eTag}`).digest('hex');
}
