import { type DrawnLine, drawLine } from '../../../line-diff/index.ts';
import type { TextDiff, TextLines } from './diffTexts.ts';

/** The most characters that are drawn of a line: with more, scrolling through many such lines would falter. */
export const mostCharacters = 5000;

/** The line of a row, which both sides show in the same way if they have it. */
export function drawRow({ left, right, rows }: TextDiff, row: number): DrawnLine {
  const [leftLine, rightLine, facing] = [rows.left[row]!, rows.right[row]!, rows.facing[row]!];
  const [own, other] = leftLine ? [left, right] : [right, left];
  const type = leftLine && rightLine ? 'equal' : leftLine ? 'delete' : 'insert';
  const line = lineOf(own, leftLine || rightLine);
  const faced = facing ? lineOf(other, facing) : undefined;
  return drawLine({ type, line, leftLine, rightLine }, faced, mostCharacters);
}

const lineOf = ({ text, starts }: TextLines, line: number) =>
  text.slice(starts[line - 1]!, starts[line]! - 1);
