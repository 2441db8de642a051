/*
 * Runs `useVirtualRows` in a real browser, since it depends on layout, scroll events and animation
 * frames. `LongTable` draws the rows that the hook names and hands its `scrollToIndex` out to the
 * tests, while a `Profiler` around it counts the redraws. The tests then compare what is mounted
 * with what can be seen at points of the box.
 */
import { memo, Profiler, useRef } from 'react';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { useVirtualRows } from './useVirtualRows.ts';

const count = 100_000;
const rowHeight = 32;
let redraws = 0;
let scrollToIndex: (index: number) => void;

const Row = memo(function Row({ index }: { index: number }) {
  return (
    <>
      <td className="w-full">{`reports/2026/${index}.csv`}</td>
      <td>{index * 1024}</td>
      <td>2026-07-18</td>
      <td>STANDARD</td>
    </>
  );
});

/** A table as the object browser has one: a head that stays, and content before the table. */
function LongTable({ hidden = false }: { hidden?: boolean }) {
  const box = useRef<HTMLDivElement>(null);
  const body = useRef<HTMLTableSectionElement>(null);
  // The estimate of 44 differs from the real height of 32, so the scroll height comes out right
  // only after `measureRow` has read a drawn row.
  const rows = useVirtualRows({
    count,
    estimatedRowHeight: 44,
    enabled: true,
    scrollRef: box,
    listRef: body,
    scrollPaddingTop: 40,
  });
  scrollToIndex = rows.scrollToIndex;
  const indexes = Array.from({ length: rows.end - rows.start }, (_, row) => rows.start + row);
  return (
    <div
      ref={box}
      data-testid="box"
      className="h-[640px] overflow-auto"
      style={{ display: hidden ? 'none' : '' }}
    >
      <div className="h-[200px]" />
      <table className="w-full whitespace-nowrap">
        <thead className="sticky top-0 h-[40px] bg-surface">
          <tr>
            <th>Name</th>
          </tr>
        </thead>
        <tbody ref={body}>
          <tr aria-hidden style={{ height: rows.paddingTop }} />
          {indexes.map((index) => (
            <tr
              key={index}
              ref={index === rows.start ? rows.measureRow : undefined}
              data-row={index}
              style={{ height: rowHeight }}
            >
              <Row index={index} />
            </tr>
          ))}
          <tr aria-hidden style={{ height: rows.paddingBottom }} />
        </tbody>
      </table>
    </div>
  );
}

/**
 * `onRender` runs for each commit in which something inside the table was redrawn, which makes
 * `redraws` a measure of the hook's state changes.
 */
const table = (hidden = false) => (
  <Profiler
    id="table"
    onRender={() => {
      redraws++;
    }}
  >
    <LongTable hidden={hidden} />
  </Profiler>
);

const frame = () => new Promise(requestAnimationFrame);
const mounted = () =>
  [...document.querySelectorAll<HTMLElement>('[data-row]')].map(({ dataset }) => Number(dataset.row));

/** The rows that can be seen below the table's head. */
function visible(box: Element): { first: number; last: number } {
  // Gives NaN where the point hits no row, as on the head.
  const at = (y: number) => {
    const { left, top } = box.getBoundingClientRect();
    const cell = document.elementFromPoint(left + 20, top + y);
    return Number(cell?.closest<HTMLElement>('[data-row]')?.dataset.row);
  };
  // The head takes the top 40 pixels of 640, so 41 lies just below it and 639 just above the lower
  // edge.
  return { first: at(41), last: at(639) };
}

test('a table of 100,000 rows mounts those in sight and redraws only when they change', async () => {
  const screen = await render(table());
  const box = screen.getByTestId('box').element();
  await frame();
  await frame();
  // Without its other rows the table would be as high as they are.
  expect(box.scrollHeight).toBe(200 + 40 + count * rowHeight);

  const scrollTo = async (top: number) => {
    redraws = 0;
    box.scrollTop = top;
    // The scroll event and the measurement come with the next frame.
    await frame();
    await frame();
    return redraws;
  };
  // Puts the top of row 50,000 at the top of the box, where the head covers it. The point at 41 is
  // then in row 50,001, and the one at 639 in row 50,019.
  const top = 200 + 40 + 50_000 * rowHeight;
  expect(await scrollTo(top)).toBe(1);
  expect(visible(box)).toEqual({ first: 50_001, last: 50_019 });
  // 21 rows for the height of 640 and 12 more on either side make 45.
  expect(mounted().length).toBeLessThan(50);
  // Ten pixels do not reach the next row, so the window stays the same and nothing is redrawn; a
  // whole row's height moves it by one.
  expect(await scrollTo(top + 10)).toBe(0);
  expect(await scrollTo(top + rowHeight)).toBe(1);
  // The browser stops at the greatest possible offset, where the last row must be mounted.
  expect(await scrollTo(1e9)).toBe(1);
  expect(mounted().at(-1)).toBe(count - 1);
});

test('a row is brought into view below the head, and a hidden list keeps its rows', async () => {
  const screen = await render(table());
  const box = screen.getByTestId('box').element();
  await frame();
  // The row lies below the viewport, so it comes to the lower edge and is the last one seen.
  scrollToIndex(70_000);
  await expect.poll(() => visible(box).last).toBe(70_000);
  // This row is in view already, so the call moves nothing. The next one goes up, and its row must
  // stop below the head, not under it.
  scrollToIndex(69_995);
  scrollToIndex(69_000);
  await expect.poll(() => visible(box).first).toBe(69_000);

  const rows = mounted();
  // Hidden, the box measures 0 in height and scroll offset. Taken as a real place, that would
  // bring back the rows at the top.
  await screen.rerender(table(true));
  await frame();
  await frame();
  expect(mounted()).toEqual(rows);
});
