import { visibleName } from '@corvane/bridge/visibleText.ts';

/** Shorter names are cut at their end. */
const longName = 24;
const keptEnd = 10;

const graphemes = new Intl.Segmenter();
// Written from right to left, a name's parts would stand in the wrong order.
const rightToLeft = /[\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufeff]/;

interface NameParts {
  /** Blanks at either end. */
  leading: string;
  trailing: string;
  /** What may be cut when the name does not fit. */
  start: string;
  /** What always shows; empty unless the name is long. */
  end: string;
}

/** Splits a name for the place where it may not fit, without tearing a character apart. */
export function splitName(name: string): NameParts {
  const shown = visibleName(name);
  const text = shown.trim();
  const leading = shown.slice(0, shown.indexOf(text));
  const trailing = shown.slice(leading.length + text.length);
  if (text.length <= longName || rightToLeft.test(text)) return { leading, start: text, end: '', trailing };
  const cut = graphemes.segment(text).containing(text.length - keptEnd)!.index;
  // A blank after the dots would look like a gap.
  const end = text.slice(cut).trimStart();
  return { leading, start: text.slice(0, -end.length), end, trailing };
}
