import {
  type DrawnLine,
  diffLines,
  drawLine,
  formatUnifiedDiff,
  hunksOf,
  type LineDiffOp,
  type LineDiffStats,
  pairSideBySide,
  type SideBySideRow,
  type TextPair,
} from '../../line-diff/index.ts';
import { foldEqualRows } from './foldEqualRows.ts';

export interface LabelledTexts extends TextPair {
  /** What the unified diff calls them. */
  fromLabel: string;
  toLabel: string;
}

/** The first rows of a layout, and how many it has. */
interface Rows<Row> {
  rows: Row[];
  count: number;
}

/** Equal lines far from any change. */
export interface FoldedLines {
  count: number;
  /** No rows where there are too many to be drawn. */
  rows: SideBySideRow<DrawnLine>[];
}

/** All that is shown of a diff, which itself can have millions of lines. */
export interface TextComparison {
  stats: LineDiffStats;
  unified: string;
  split: Rows<SideBySideRow<DrawnLine> | FoldedLines>;
  /** The headers of the hunks are texts. */
  hunks: Rows<DrawnLine | string>;
}

/** The most rows that are drawn. */
export const DIFF_RENDER_ROW_LIMIT = 4000;

/** Compares two texts, and makes ready what is drawn of the differences. */
export function compareTexts({ older, newer, fromLabel, toLabel }: LabelledTexts): TextComparison {
  const diff = diffLines(older, newer);
  const pairs = pairSideBySide(diff);
  const splitRows = foldEqualRows(pairs);
  const neighbours = neighboursIn(pairs);
  const draw = (op: LineDiffOp) => drawLine(op, neighbours.get(op)?.line);

  const drawRow = ({ left, right }: SideBySideRow) => ({
    left: left && draw(left),
    right: right && draw(right),
  });
  /** How many folded lines can be drawn beside the others. */
  let room = DIFF_RENDER_ROW_LIMIT - splitRows.length;

  const hunkRows: (LineDiffOp | string)[] = [];
  let hunkRowCount = 0;
  for (const { header, ops } of hunksOf(diff)) {
    hunkRowCount += 1 + ops.length;
    if (hunkRows.length < DIFF_RENDER_ROW_LIMIT)
      hunkRows.push(header, ...ops.slice(0, DIFF_RENDER_ROW_LIMIT - hunkRows.length - 1));
  }
  return {
    stats: diff.stats,
    unified: formatUnifiedDiff(diff, { fromLabel, toLabel }),
    split: {
      rows: splitRows.slice(0, DIFF_RENDER_ROW_LIMIT).map((row) => {
        if (!Array.isArray(row)) return drawRow(row);
        const isDrawn = row.length <= room;
        if (isDrawn) room -= row.length;
        return { count: row.length, rows: isDrawn ? row.map(drawRow) : [] };
      }),
      count: splitRows.length,
    },
    hunks: { rows: hunkRows.map((row) => (typeof row === 'string' ? row : draw(row))), count: hunkRowCount },
  };
}

/** For each changed line that may be drawn, in either layout, the one that took its place. */
function neighboursIn(pairs: readonly SideBySideRow[]): Map<LineDiffOp, LineDiffOp> {
  const neighbours = new Map<LineDiffOp, LineDiffOp>();
  const changed = pairs.filter(({ left, right }) => left !== right);
  for (const { left, right } of changed.slice(0, DIFF_RENDER_ROW_LIMIT))
    if (left && right) neighbours.set(left, right).set(right, left);
  return neighbours;
}
