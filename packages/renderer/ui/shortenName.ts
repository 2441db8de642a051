import { visibleName } from '@corvane/bridge/visibleText.ts';

/** The width of a toast. */
const longest = 36;

const graphemes = new Intl.Segmenter();

/** A name for a sentence, on one line at most: a longer one loses its middle, as in a list. */
export function shortenName(name: string): string {
  const shown = visibleName(name);
  if (shown.length <= longest) return shown;
  const characters = graphemes.segment(shown);
  const cutAt = (index: number) => characters.containing(index)!.index;
  return `${shown.slice(0, cutAt(longest / 2))}…${shown.slice(cutAt(shown.length - longest / 2))}`;
}
