import { memo } from 'react';
import type { SideBySideRow } from '../line-diff/pairSideBySide.ts';
import { inPortions, LineText, numberLook, portionLook, textLook } from './diffLook.tsx';
import type { DrawnLine } from './drawLine.ts';

/** The older text beside the newer one. */
export const SideBySideDiff = memo(({ rows }: { rows: SideBySideRow<DrawnLine>[] }) => (
  <table aria-label="Side-by-side diff" className="block font-mono text-code">
    {inPortions(rows).map(({ key, rows }) => (
      <tbody key={key} className={portionLook}>
        {rows.map(({ left, right }) => (
          <tr
            key={`${left?.leftLine} ${right?.rightLine}`}
            className="grid grid-cols-[7ch_minmax(0,1fr)_7ch_minmax(0,1fr)]"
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
