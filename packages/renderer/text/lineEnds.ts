import { diffLines } from '../line-diff/index.ts';

/** A text as the editor holds it, which knows one kind of line ends only. */
export function withPlainLineEnds(text: string): string {
  return text.replace(/\r\n?/g, '\n');
}

/**
 * What the user has made of a text in the editor, with the line ends that its lines had before. New lines get the kind that
 * most of them have.
 */
export function withLineEndsOf(before: string, edited: string): string {
  const ends = before.match(/\r\n?|\n/g) ?? [];
  const kinds = [...Map.groupBy(ends, (end) => end)].sort(
    ([, some], [, others]) => others.length - some.length,
  );
  const [[usual] = ['\n']] = kinds;
  if (kinds.length < 2) return edited.replaceAll('\n', usual);

  const lines = edited.split('\n');
  /** Of lines that are gone: those in their place are what the user has made of them. */
  let freed: string[] = [];
  for (const { type, leftLine, rightLine } of diffLines(before, edited).ops) {
    const end = (leftLine && ends[leftLine - 1]) || usual;
    if (type === 'delete') freed.push(end);
    else if (rightLine! < lines.length)
      lines[rightLine! - 1] += type === 'equal' ? end : (freed.shift() ?? usual);
    if (type === 'equal') freed = [];
  }
  return lines.join('');
}
