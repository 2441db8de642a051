import { type KeyboardEvent, type PointerEvent, useState } from 'react';
import { mergeClassNames } from './mergeClassNames.ts';

interface Props {
  /** The direction of the line: a vertical one divides the width. */
  orientation: 'horizontal' | 'vertical';
  /** The share that what stands before it has of the element around both. */
  ratio: number;
  /** The smallest and the largest share. */
  bounds: readonly [number, number];
  /** How far an arrow key moves it. */
  step?: number;
  label: string;
  /** Tells the shares in words. */
  valueText?: string;
  title?: string;
  /** May be out of bounds while the line is dragged. */
  onRatio: (ratio: number) => void;
}

/** The line between two parts of a screen, to drag or to move with the keys. It stands right between them. */
export function SplitSeparator({
  orientation,
  ratio,
  bounds: [least, most],
  step = 0.05,
  label,
  valueText,
  title,
  onRatio,
}: Props) {
  const [isDragging, setDragging] = useState(false);
  const isVertical = orientation === 'vertical';

  const drag = ({ currentTarget, clientX, clientY }: PointerEvent) => {
    const { left, top, width, height } = currentTarget.parentElement!.getBoundingClientRect();
    const [place, room] = isVertical ? [clientX - left, width] : [clientY - top, height];
    if (isDragging && room > 0) onRatio(place / room);
  };
  const move = (event: KeyboardEvent) => {
    const ratios: Record<string, number> = {
      [isVertical ? 'ArrowLeft' : 'ArrowUp']: ratio - step,
      [isVertical ? 'ArrowRight' : 'ArrowDown']: ratio + step,
      Home: least,
      End: most,
    };
    if (!Object.hasOwn(ratios, event.key)) return;
    event.preventDefault();
    onRatio(Math.min(most, Math.max(least, ratios[event.key]!)));
  };

  return (
    // biome-ignore lint/a11y/useSemanticElements: a rule cannot be moved
    <div
      role="separator"
      aria-orientation={orientation}
      aria-label={label}
      aria-valuemin={Math.round(least * 100)}
      aria-valuemax={Math.round(most * 100)}
      aria-valuenow={Math.round(ratio * 100)}
      aria-valuetext={valueText}
      tabIndex={0}
      title={title}
      data-dragging={isDragging || undefined}
      onPointerDown={(event) => {
        event.preventDefault();
        event.currentTarget.setPointerCapture(event.pointerId);
        setDragging(true);
      }}
      onPointerMove={drag}
      // The browser ends the capture by itself.
      onPointerUp={() => setDragging(false)}
      onPointerCancel={() => setDragging(false)}
      onKeyDown={move}
      className={mergeClassNames(
        'group relative z-10 shrink-0 select-none bg-line outline-none',
        isVertical ? 'w-px' : 'h-px',
      )}
    >
      <div
        className={mergeClassNames(
          'absolute flex touch-none items-center justify-center',
          isVertical ? 'inset-y-0 -inset-x-1 cursor-col-resize' : '-inset-y-1 inset-x-0 cursor-row-resize',
        )}
      >
        <div
          className={mergeClassNames(
            'transition-colors group-hover:bg-line-strong group-focus-visible:bg-accent group-data-dragging:bg-accent',
            isVertical ? 'h-full w-0.5' : 'h-0.5 w-full',
          )}
        />
      </div>
    </div>
  );
}
