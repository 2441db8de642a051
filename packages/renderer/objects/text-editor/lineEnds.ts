import { diffLines } from '../../history/index.ts';

/** A text as the editor holds it, which knows one kind of line ends only and shows a byte-order mark as a fault. */
export function editorText(text: string): string {
  return text.replace(/^\ufeff/, '').replace(/\r\n?/g, '\n');
}

/**
 * What the user has made of a text in the editor, written as the text was: with its byte-order mark, and with the line ends
 * that its lines had. New lines get the kind that most of them have.
 */
export function writtenLike(before: string, edited: string): string {
  const mark = before.startsWith('\ufeff') ? '\ufeff' : '';
  const ends = before.match(/\r\n?|\n/g) ?? [];
  const kinds = [...Map.groupBy(ends, (end) => end)].sort(
    ([, some], [, others]) => others.length - some.length,
  );
  const [[usual] = ['\n']] = kinds;
  if (kinds.length < 2) return mark + edited.replaceAll('\n', usual);

  const lines = edited.split('\n');
  for (const { leftLine, rightLine } of diffLines(editorText(before), edited).ops)
    if (rightLine && rightLine < lines.length)
      lines[rightLine - 1] += (leftLine && ends[leftLine - 1]) || usual;
  return mark + lines.join('');
}
