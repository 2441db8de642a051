import { type DrawnLine, drawLine } from '../../../line-diff/index.ts';
import type { TextDiff, TextLines } from './diffTexts.ts';

/** The most characters that are drawn of a line: with more, scrolling through many such lines would falter. */
export const mostCharacters = 5000;

/** The line of a row as one side shows it. Only its type counts where that side has no such line. */
export function drawRow({ left, right, rows }: TextDiff, row: number): DrawnLine {
  const [leftLine, rightLine, facing] = [rows.left[row]!, rows.right[row]!, rows.facing[row]!];
  if (!leftLine) {
    const line = lineOf(right, rightLine);
    return drawLine(
      { type: 'insert', line, rightLine },
      facing ? lineOf(left, facing) : undefined,
      mostCharacters,
    );
  }
  const line = lineOf(left, leftLine);
  if (rightLine) return drawLine({ type: 'equal', line, leftLine, rightLine }, undefined, mostCharacters);
  return drawLine(
    { type: 'delete', line, leftLine },
    facing ? lineOf(right, facing) : undefined,
    mostCharacters,
  );
}

const lineOf = ({ text, starts }: TextLines, line: number) =>
  text.slice(starts[line - 1]!, starts[line]! - 1);
