import type { ComponentProps, KeyboardEvent, PointerEvent, ReactNode } from 'react';
import { mergeClassNames } from '../../ui/index.ts';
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
        '@container flex min-h-0 min-w-0 flex-col',
        inspectorOpen ? 'flex-none' : 'flex-1',
      )}
      style={inspectorOpen ? { width: `${listRatio * 100}%` } : undefined}
    >
      {children}
    </section>
  );
}

interface SeparatorProps {
  listRatio: number;
  dragging: boolean;
  onSeparatorPointerDown: (event: PointerEvent<HTMLDivElement>) => void;
  onSeparatorPointerMove: (event: PointerEvent<HTMLDivElement>) => void;
  onSeparatorPointerUp: (event: PointerEvent<HTMLDivElement>) => void;
  onSeparatorKeyDown: (event: KeyboardEvent<HTMLDivElement>) => void;
  /** The Inspector. */
  children: ReactNode;
}

/** The line that divides the width, to drag or to move with the keys, and the Inspector after it. */
export function InspectorSeparator({
  listRatio,
  dragging,
  onSeparatorPointerDown,
  onSeparatorPointerMove,
  onSeparatorPointerUp,
  onSeparatorKeyDown,
  children,
}: SeparatorProps) {
  const share = Math.round(listRatio * 100);
  return (
    <>
      {/* biome-ignore lint/a11y/useSemanticElements: a rule cannot be moved */}
      <div
        role="separator"
        aria-orientation="vertical"
        aria-label="Resize object list and inspector"
        aria-valuemin={INSPECTOR_SPLIT_MIN * 100}
        aria-valuemax={INSPECTOR_SPLIT_MAX * 100}
        aria-valuenow={share}
        aria-valuetext={`${share}% object list, ${100 - share}% inspector`}
        tabIndex={0}
        data-dragging={dragging || undefined}
        onPointerDown={onSeparatorPointerDown}
        onPointerMove={onSeparatorPointerMove}
        onPointerUp={onSeparatorPointerUp}
        onPointerCancel={onSeparatorPointerUp}
        onKeyDown={onSeparatorKeyDown}
        className="group relative z-10 w-px shrink-0 bg-line outline-none"
      >
        <div className="absolute inset-y-0 -inset-x-1 cursor-col-resize touch-none">
          <div className="mx-auto h-full w-0.5 transition-colors group-hover:bg-line-strong group-focus-visible:bg-accent group-data-dragging:bg-accent" />
        </div>
      </div>
      <aside aria-label="Object and bucket inspector" className="min-h-0 min-w-0 flex-1">
        {children}
      </aside>
    </>
  );
}
