/** Shorter names are cut at their end. */
const longName = 24;
const keptEnd = 10;
/** The width of a toast. */
const longestInText = 36;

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
  const shown = showControls(name);
  const text = shown.trim();
  const leading = shown.slice(0, shown.indexOf(text));
  const trailing = shown.slice(leading.length + text.length);
  if (text.length <= longName || rightToLeft.test(text)) return { leading, start: text, end: '', trailing };
  const cut = startOfCharacter(text, text.length - keptEnd);
  return { leading, start: text.slice(0, cut), end: text.slice(cut), trailing };
}

/** A name for a sentence, on one line at most: a longer one loses its middle there too. */
export function shortenName(name: string): string {
  const shown = showControls(name);
  if (shown.length <= longestInText) return shown;
  const half = longestInText / 2;
  const start = shown.slice(0, startOfCharacter(shown, half));
  return `${start}…${shown.slice(startOfCharacter(shown, shown.length - half))}`;
}

/** Control characters have no width, and a new line would hide the rest. */
function showControls(name: string): string {
  return name.replace(/\p{Cc}/gu, (control) => String.fromCharCode(0x2400 + control.charCodeAt(0)));
}

function startOfCharacter(text: string, index: number): number {
  return graphemes.segment(text).containing(index)!.index;
}
