import { memo, useState } from 'react';
import { pluralizeCount } from '../../formatNumbers.ts';
import type { SideBySideRow } from '../line-diff/pairSideBySide.ts';
import { inPortions, LineText, numberLook, portionLook, textLook } from './diffLook.tsx';
import type { DrawnLine } from './drawLine.ts';

/** The text that the mouse selects from; the other one stays out of what is copied. */
const selectable = {
  both: '',
  older: '[&_td:nth-child(4)]:select-none',
  newer: '[&_td:nth-child(2)]:select-none',
};

/** The older text beside the newer one; a number stands for so many equal lines. */
export const SideBySideDiff = memo(({ rows }: { rows: (SideBySideRow<DrawnLine> | number)[] }) => {
  const [selected, setSelected] = useState<keyof typeof selectable>('both');
  return (
    <table
      className={`relative block font-mono text-code ${selectable[selected]}`}
      onMouseDown={({ target }) => {
        const cell = (target as Element).closest('td');
        if (cell) setSelected(cell.cellIndex < 2 ? 'older' : 'newer');
      }}
    >
      <caption className="sr-only">Side-by-side diff</caption>
      {inPortions(rows).map(({ key, rows }) => (
        <tbody key={key} className={portionLook}>
          {rows.map((row, index) =>
            typeof row === 'number' ? (
              // biome-ignore lint/suspicious/noArrayIndexKey: the rows of a comparison never change
              <tr key={index} className="block">
                <td colSpan={4} className="block select-none bg-info-surface px-2 py-0.5 text-info">
                  {pluralizeCount(row, 'equal line')}
                </td>
              </tr>
            ) : (
              <tr
                key={`${row.left?.leftLine} ${row.right?.rightLine}`}
                className="grid grid-cols-[6ch_minmax(0,1fr)_6ch_minmax(0,1fr)] [&>:nth-child(3)]:border-line [&>:nth-child(3)]:border-l"
              >
                <Cells line={row.left} number={row.left?.leftLine} />
                <Cells line={row.right} number={row.right?.rightLine} />
              </tr>
            ),
          )}
        </tbody>
      ))}
    </table>
  );
});

function Cells({ line, number }: { line: DrawnLine | undefined; number: number | undefined }) {
  if (!line)
    return (
      <>
        <td className="bg-hover/60" />
        <td className="bg-hover/60" />
      </>
    );
  return (
    <>
      <td className={numberLook(line.type)}>{number}</td>
      <td className={textLook(line.type)}>
        <LineText line={line} />
      </td>
    </>
  );
}
