import type { LifecycleRule } from '@corvane/bridge/bucket-settings/lifecycle.ts';
import { defaultRangeExtractor, useVirtualizer } from '@tanstack/react-virtual';
import { type ComponentProps, memo, useRef } from 'react';
import { TooltipProvider } from '../../../ui/index.ts';
import { RuleCard } from './RuleCard.tsx';

type Props = Pick<ComponentProps<typeof RuleCard>, 'onEdit' | 'onRemove'> & {
  rules: readonly LifecycleRule[];
  /** The place of the rule in the editor; -1 for none. */
  editedAt: number;
};

/** The rules of a bucket, in their order. Only those in sight are mounted, as there can be 1,000. */
export const RuleList = memo(function RuleList({ rules, editedAt, ...actions }: Props) {
  const list = useRef<HTMLUListElement>(null);
  const cards = useVirtualizer({
    count: rules.length,
    getScrollElement: () => scrollerOf(list.current),
    estimateSize: () => 136,
    gap: 8,
    // Also makes up for what stands above the list.
    overscan: 4,
    // The edited one stays: it gets the focus back.
    rangeExtractor: (range) => {
      const shown = new Set([...defaultRangeExtractor(range), ...(editedAt < 0 ? [] : [editedAt])]);
      return [...shown].sort((one, other) => one - other);
    },
  });
  return (
    <TooltipProvider>
      <ul ref={list} className="relative" style={{ height: cards.getTotalSize() }}>
        {cards.getVirtualItems().map(({ key, index, start }) => (
          <RuleCard
            key={key}
            ref={cards.measureElement}
            rule={rules[index]!}
            position={index + 1}
            top={start}
            {...actions}
          />
        ))}
      </ul>
    </TooltipProvider>
  );
});

/** What scrolls the list: the tab's content, or the whole page. */
function scrollerOf(element: Element | null): Element | null {
  return element?.closest('[role=tabpanel]') ?? document.scrollingElement;
}
