import type { DropZone } from '@corvane/bridge/delivery/dropZones.ts';

/** Where the pages are. Everybody may read there, so nobody may upload there. */
export const pagesFolder = 'dropzones/';

/**
 * What the keys of a zone's uploads begin with: its folder, and a random word of its own. Whoever has the page can so replace
 * none of the files that were there before.
 */
export function keyPrefixOf({ id, prefix }: Pick<DropZone, 'id' | 'prefix'>): string {
  return `${prefix}${id.replaceAll('-', '').slice(0, 12)}-`;
}
