/** A stretch of a text and what takes its place. */
export interface Span {
  start: number;
  end: number;
  text: string;
}

/**
 * Replaces the stretch that `find` names for a match of the global pattern `anchor`, from left to right.
 * The search goes on behind that stretch, or behind the match where `find` names none; `done` is where
 * the last stretch ended.
 */
export function replaceSpans(
  text: string,
  anchor: RegExp,
  find: (match: RegExpExecArray, done: number) => Span | undefined,
): string {
  let result = '';
  let done = 0;
  anchor.lastIndex = 0;
  for (let match = anchor.exec(text); match; match = anchor.exec(text)) {
    const span = find(match, done);
    if (!span) continue;
    result += text.slice(done, span.start) + span.text;
    done = span.end;
    anchor.lastIndex = done;
  }
  return result + text.slice(done);
}

/** Where the match of a sticky pattern at `from` ends; `from` itself when nothing matches there. */
export function endOf(pattern: RegExp, text: string, from: number): number {
  pattern.lastIndex = from;
  return pattern.test(text) ? pattern.lastIndex : from;
}

/** Where the next match of a global pattern starts; the end of the text when there is none. */
export function startOfNext(pattern: RegExp, text: string, from: number): number {
  pattern.lastIndex = from;
  return pattern.exec(text)?.index ?? text.length;
}

/** Where the run of characters of the given kind that ends at `end` starts, at `floor` or later. */
export function startOfRun(kind: RegExp, text: string, end: number, floor = 0): number {
  let start = end;
  while (start > floor && kind.test(text.charAt(start - 1))) start--;
  return start;
}

/** Splits the punctuation of the sentence around it off the end of a value. */
export function splitTrailing(value: string): [body: string, punctuation: string] {
  const end = startOfRun(/[.,:;!?]/, value, value.length);
  return [value.slice(0, end), value.slice(end)];
}
