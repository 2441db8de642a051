import { memo } from 'react';
import type { SideBySideRow } from '../line-diff/pairSideBySide.ts';
import { inPortions, LineText, numberLook, portionLook, textLook } from './diffLook.tsx';
import type { DrawnLine } from './drawLine.ts';

/** The older text beside the newer one. */
export const SideBySideDiff = memo(({ rows }: { rows: SideBySideRow<DrawnLine>[] }) => (
  <table className="relative block font-mono text-code">
    <caption className="sr-only">Side-by-side diff</caption>
    {inPortions(rows).map(({ key, rows }) => (
      <tbody key={key} className={portionLook}>
        {rows.map(({ left, right }) => (
          <tr
            key={`${left?.leftLine} ${right?.rightLine}`}
            className="grid grid-cols-[6ch_minmax(0,1fr)_6ch_minmax(0,1fr)] [&>:nth-child(3)]:border-line [&>:nth-child(3)]:border-l"
          >
            <Cells line={left} number={left?.leftLine} />
            <Cells line={right} number={right?.rightLine} />
          </tr>
        ))}
      </tbody>
    ))}
  </table>
));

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
