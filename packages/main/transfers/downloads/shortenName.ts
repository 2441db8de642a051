import { longestName, nameLength } from '@corvane/shell/dialogs/names.ts';

const characters = new Intl.Segmenter();

/** The beginning of a name, so long that the system takes it with this end. No character is torn apart. */
export function shortenName(name: string, end: string, platform = process.platform): string {
  let room = longestName - nameLength(end, platform);
  let length = 0;
  for (const { segment } of characters.segment(name)) {
    room -= nameLength(segment, platform);
    if (room < 0) break;
    length += segment.length;
  }
  return name.slice(0, length) + end;
}
