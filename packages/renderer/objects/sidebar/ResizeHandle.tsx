/*
 * Turns pointer moves and keys into a wanted width and hands it to `onResize`. It neither clamps
 * nor stores the result, so the parent must, and must pass the new `width` back for the next key
 * step to count from.
 */
import type { KeyboardEvent, PointerEvent } from 'react';
import { useTranslation } from '../../window/index.ts';
import { SIDEBAR_DEFAULT_WIDTH, SIDEBAR_MAX_WIDTH, SIDEBAR_MIN_WIDTH } from './sidebarWidth.ts';

interface Props {
  width: number;
  onResize: (width: number) => void;
  onDragChange: (isDragging: boolean) => void;
}

const step = 16;

/** The sidebar's right edge, to drag or to move with the keys. */
export function ResizeHandle({ width, onResize, onDragChange }: Props) {
  const { t } = useTranslation();

  // Starts a drag with the main button only. The drag ends when the capture is lost, not on
  // pointer up, so a cancelled pointer ends it as well.
  const begin = ({ button, pointerId, currentTarget }: PointerEvent) => {
    if (button !== 0) return;
    // The pointer, and its shape, stay with the handle wherever it goes.
    currentTarget.setPointerCapture(pointerId);
    onDragChange(true);
  };
  const move = ({ pointerId, currentTarget, clientX }: PointerEvent) => {
    // Without the capture the pointer is merely passing over. `clientX` can serve as the width
    // because the sidebar begins at the window's left edge.
    if (currentTarget.hasPointerCapture(pointerId)) onResize(clientX);
  };
  const press = (event: KeyboardEvent) => {
    // A step may leave the range: at 420, `ArrowRight` asks for 436, and the parent brings it back
    // to 420.
    const widths: Record<string, number> = {
      ArrowLeft: width - step,
      ArrowRight: width + step,
      Home: SIDEBAR_MIN_WIDTH,
      End: SIDEBAR_MAX_WIDTH,
    };
    const next = widths[event.key];
    if (next === undefined) return;
    // Reached for the four handled keys alone, so Tab still moves on, while `Home` and the arrows
    // do not scroll.
    event.preventDefault();
    onResize(next);
  };

  return (
    // biome-ignore lint/a11y/useSemanticElements: a rule cannot be moved
    <div
      role="separator"
      aria-orientation="vertical"
      aria-label={t('sidebar.resize')}
      aria-valuemin={SIDEBAR_MIN_WIDTH}
      aria-valuemax={SIDEBAR_MAX_WIDTH}
      aria-valuenow={width}
      tabIndex={0}
      onPointerDown={begin}
      onPointerMove={move}
      onLostPointerCapture={() => onDragChange(false)}
      onDoubleClick={() => onResize(SIDEBAR_DEFAULT_WIDTH)}
      onKeyDown={press}
      className="group absolute inset-y-0 -right-1 z-10 w-2 cursor-col-resize touch-none outline-none"
    >
      <div className="mx-auto h-full w-0.5 rounded-full transition-colors group-hover:bg-line-strong group-focus-visible:bg-accent group-active:bg-accent" />
    </div>
  );
}
