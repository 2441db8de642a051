import type { ComponentProps, ReactNode } from 'react';
import { mergeClassNames, SplitSeparator } from '../../ui/index.ts';
import { INSPECTOR_SPLIT_MAX, INSPECTOR_SPLIT_MIN } from '../../window/index.ts';

interface FrameProps extends ComponentProps<'div'> {
  inspectorOpen: boolean;
}

/** Holds the list and, beside it, the open Inspector. */
export function S3BrowserSplitFrame({ inspectorOpen, className, ...rest }: FrameProps) {
  return (
    <div
      className={mergeClassNames('relative flex h-full min-h-0', !inspectorOpen && 'flex-col', className)}
      {...rest}
    />
  );
}

interface PaneProps {
  inspectorOpen: boolean;
  /** The list's share of the width beside the Inspector. */
  listRatio: number;
  children: ReactNode;
}

/** The list with everything around it, whose parts follow the pane's width. */
export function BrowserListPane({ inspectorOpen, listRatio, children }: PaneProps) {
  return (
    <section
      aria-label="Bucket objects"
      className={mergeClassNames(
        'flex min-h-0 min-w-0 flex-col',
        inspectorOpen ? '@container/beside flex-none' : '@container flex-1',
      )}
      style={inspectorOpen ? { width: `${listRatio * 100}%` } : undefined}
    >
      {children}
    </section>
  );
}

interface SeparatorProps {
  listRatio: number;
  onListRatio: (ratio: number) => void;
  /** The Inspector. */
  children: ReactNode;
}

/** The line that divides the width, and the Inspector after it. */
export function InspectorSeparator({ listRatio, onListRatio, children }: SeparatorProps) {
  const share = Math.round(listRatio * 100);
  return (
    <>
      <SplitSeparator
        orientation="vertical"
        ratio={listRatio}
        bounds={[INSPECTOR_SPLIT_MIN, INSPECTOR_SPLIT_MAX]}
        label="Resize object list and inspector"
        valueText={`${share}% object list, ${100 - share}% inspector`}
        onRatio={onListRatio}
      />
      <aside aria-label="Object and bucket inspector" className="min-h-0 min-w-0 flex-1">
        {children}
      </aside>
    </>
  );
}
