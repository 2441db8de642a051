import type { LineDiffOp, LineDiffStats, TextPair } from '../../../line-diff/index.ts';
import { lcsLineDiff } from './lcsLineDiff.ts';

/** A text, and where each of its lines begins. One more follows, where the next line would. */
export interface TextLines {
  text: string;
  starts: Int32Array;
}

/** The differences between two texts, which can be given to the window without copying each line. */
export interface TextDiff {
  left: TextLines;
  right: TextLines;
  /** For each row its line in both texts, counted from 1, or 0; and the line of the other text that a changed one faces. */
  rows: Record<'left' | 'right' | 'facing', Int32Array>;
  stats: LineDiffStats;
  /** Of the longest line, in characters. */
  width: number;
}

/** A browser cannot scroll further than through so many rows. */
export const mostRows = 1_500_000;

/** Compares two texts. Only "\n" ends a line, so that other line ends count as differences. */
export function diffTexts({ older, newer }: TextPair): TextDiff {
  const [leftLines, rightLines] = [older.split('\n'), newer.split('\n')];
  const { types, approximate } = lcsLineDiff(leftLines, rightLines);
  const unchanged = leftLines.length + rightLines.length - types.length;
  return {
    left: { text: older, starts: startsOf(leftLines) },
    right: { text: newer, starts: startsOf(rightLines) },
    rows: numberRows(types),
    stats: {
      added: rightLines.length - unchanged,
      removed: leftLines.length - unchanged,
      unchanged,
      approximate,
    },
    width: Math.max(widthOf(leftLines), widthOf(rightLines)),
  };
}

function startsOf(lines: readonly string[]): Int32Array {
  const starts = new Int32Array(lines.length + 1);
  lines.forEach((line, index) => {
    starts[index + 1] = starts[index]! + line.length + 1;
  });
  return starts;
}

/** As many characters as the longest line has, with the most that its tabs can take. */
function widthOf(lines: readonly string[]): number {
  return lines.reduce((widest, line) => {
    // Only these can be wider.
    if (line.length * 4 <= widest) return widest;
    return Math.max(widest, line.length + 3 * (line.split('\t').length - 1));
  }, 0);
}

function numberRows(types: readonly LineDiffOp['type'][]): TextDiff['rows'] {
  const count = Math.min(types.length, mostRows);
  const left = new Int32Array(count);
  const right = new Int32Array(count);
  const facing = new Int32Array(count);
  let [leftLine, rightLine] = [0, 0];
  /** The changed rows since the last equal one. */
  const changed = { delete: [] as number[], insert: [] as number[] };
  for (let row = 0; row < count; row++) {
    const type = types[row]!;
    if (type !== 'insert') left[row] = ++leftLine;
    if (type !== 'delete') right[row] = ++rightLine;
    if (type === 'equal') {
      changed.delete.length = 0;
      changed.insert.length = 0;
      continue;
    }
    const place = changed[type].push(row) - 1;
    const other = changed[type === 'insert' ? 'delete' : 'insert'][place];
    if (other === undefined) continue;
    facing[row] = left[other]! || right[other]!;
    facing[other] = left[row]! || right[row]!;
  }
  return { left, right, facing };
}
