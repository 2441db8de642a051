import { visibleName } from '@corvane/bridge/visibleText.ts';
import type { LineDiffOp } from './diffLines.ts';

/** A line as it is shown. */
export interface DrawnLine extends Pick<LineDiffOp, 'type' | 'leftLine' | 'rightLine'> {
  /** Its text in three parts: the middle one differs from the line that it stands beside. */
  parts: [start: string, changed: string, end: string];
  /** How many characters of a very long line are left out before and after that. */
  before: number;
  after: number;
}

/** How many characters of a cut line stand before its first difference, which is to be in sight where lines do not wrap. */
const charactersBefore = 20;

/** Makes a line ready to be shown; of a very long one, the part where it differs from its neighbour. */
export function drawLine(
  { type, leftLine, rightLine, line }: LineDiffOp,
  neighbour?: string,
  mostCharacters = 1000,
): DrawnLine {
  const change = neighbour === undefined ? { from: 0, to: 0 } : changeIn(line, neighbour);
  const isCut = line.length > mostCharacters;
  const start = isCut ? characterAt(line, Math.max(0, change.from - charactersBefore)).index : 0;
  const end = isCut ? characterAt(line, start + mostCharacters).index : line.length;
  const to = Math.min(change.to, end);
  return {
    type,
    ...(leftLine && { leftLine }),
    ...(rightLine && { rightLine }),
    parts: [
      visibleLine(line.slice(start, change.from)),
      visibleLine(line.slice(change.from, to)),
      visibleLine(line.slice(to, end)),
    ],
    before: start,
    after: line.length - end,
  };
}

/** What lies between the beginning and the end that a line shares with another one; nothing where it shares none. */
function changeIn(line: string, other: string): { from: number; to: number } {
  const shorter = Math.min(line.length, other.length);
  let from = 0;
  while (from < shorter && line.charCodeAt(from) === other.charCodeAt(from)) from++;
  let kept = 0;
  const isKept = () => line.charCodeAt(line.length - 1 - kept) === other.charCodeAt(other.length - 1 - kept);
  while (kept < shorter - from && isKept()) kept++;
  if (from + kept === 0) return { from: 0, to: 0 };
  const last = characterAt(line, line.length - kept);
  const isWhole = last.index === line.length - kept;
  return { from: characterAt(line, from).index, to: isWhole ? last.index : last.index + last.segment.length };
}

const characters = new Intl.Segmenter();

/** What the reader takes for one character may be many; its parts would look like others. */
function characterAt(line: string, index: number): { index: number; segment: string } {
  // More would take long on a long line.
  const start = Math.max(0, index - 50);
  const found = characters.segment(line.slice(start, index + 50)).containing(index - start);
  return found ? { index: start + found.index, segment: found.segment } : { index: line.length, segment: '' };
}

/** A line with a sign for each control character but tabs. */
const visibleLine = (line: string) => line.split('\t').map(visibleName).join('\t');
