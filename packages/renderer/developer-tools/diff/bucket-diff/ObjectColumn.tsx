/*
 * Draws one column of the bucket comparison: a heading with the count, then either a line of text
 * or a scrolled list. Of a long list, just the rows near the visible part are in the page, and
 * padding above and below stands for the others. Each row works out for itself whether the sizes
 * on the two sides differ.
 */
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { useId, useRef } from 'react';
import { formatCount } from '../../../text/formatNumbers.ts';
import { ItemName, SectionTitle, useVirtualRows } from '../../../ui/index.ts';
import type { ComparedObject } from './compareBuckets.ts';
import { formatDiffSize } from './formatDiffSize.ts';

interface Props {
  title: string;
  objects: readonly ComparedObject[];
  /** What to say when there are no objects. */
  none: string;
}

/** One of the lists that the objects of two buckets are sorted into. */
export function ObjectColumn({ title, objects, none }: Props) {
  // Ties the heading to the section, which makes the section a region with that name.
  const id = useId();
  const scroller = useRef<HTMLDivElement>(null);
  const list = useRef<HTMLUListElement>(null);
  // The estimate of 28 pixels fits the h-7 of a row at the usual root size. Change both together,
  // or the padding no longer matches the rows it stands for.
  const { start, end, paddingTop, paddingBottom } = useVirtualRows({
    count: objects.length,
    estimatedRowHeight: 28,
    enabled: true,
    scrollRef: scroller,
    listRef: list,
  });
  return (
    <section
      aria-labelledby={id}
      className="flex max-h-full min-w-0 flex-col overflow-hidden rounded-lg border border-line bg-surface"
    >
      <h4 id={id} className="border-line border-b px-3 py-2 font-medium text-sm">
        <SectionTitle title={title} count={objects.length} />
      </h4>
      {objects.length === 0 ? (
        <p className="px-3 py-2 text-muted text-sm">{none}</p>
      ) : (
        // biome-ignore lint/a11y/noNoninteractiveTabindex: it is scrolled with the keys
        <div ref={scroller} tabIndex={0} className="max-h-[45dvh] min-h-0 overflow-y-auto -outline-offset-2">
          <ul ref={list} style={{ paddingTop, paddingBottom }}>
            {objects.slice(start, end).map((object) => (
              <ObjectRow key={object.key} object={object} />
            ))}
          </ul>
        </div>
      )}
    </section>
  );
}

/**
 * An object from one side has no rightSize and takes its own size, so it never counts as
 * different. A rightSize of 0 is kept.
 */
function ObjectRow({ object: { key, size, rightSize = size } }: { object: ComparedObject }) {
  const differs = size !== rightSize;
  // Rounded, two sizes that differ can read the same.
  const isClose = differs && formatDiffSize(size) === formatDiffSize(rightSize);
  // 2048 and 2049 both read 2.0 KB, so they are written as 2,048 B → 2,049 B. 2048 and 7 stay 2.0
  // KB → 7 B.
  const format = isClose ? (bytes: number) => `${formatCount(bytes)} B` : formatDiffSize;
  return (
    <li title={visibleName(key)} className="flex h-7 items-center gap-3 px-3 text-sm hover:bg-hover">
      <span className="min-w-0 flex-1">
        <ItemName name={key} />
      </span>
      <span
        className={`shrink-0 text-xs tabular-nums ${differs ? 'font-medium text-warning' : 'text-muted'}`}
      >
        {format(size)}
        {differs && ` → ${format(rightSize)}`}
      </span>
    </li>
  );
}
