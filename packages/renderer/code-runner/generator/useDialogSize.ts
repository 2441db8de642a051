import { type PointerEvent, useRef, useState } from 'react';

const smallest = { width: 600, height: 500 };
/** Of the window. */
const LARGEST_SHARE = 0.95;

/** The size of a dialog in the middle of the window, and what the grip in its corner needs so that users can drag it. */
export function useDialogSize(initial: { width: number; height: number }) {
  const [size, setSize] = useState(initial);
  /** Where the pointer took the grip, and how large the dialog was then. */
  const start = useRef<{ x: number; y: number; width: number; height: number }>(undefined);
  const end = () => {
    start.current = undefined;
  };
  return {
    style: { ...size, maxWidth: `${LARGEST_SHARE * 100}vw` },
    grip: {
      onPointerDown(event: PointerEvent) {
        event.preventDefault();
        event.currentTarget.setPointerCapture(event.pointerId);
        const { width, height } = event.currentTarget.parentElement!.getBoundingClientRect();
        start.current = { x: event.clientX, y: event.clientY, width, height };
      },
      onPointerMove({ clientX, clientY }: PointerEvent) {
        if (!start.current) return;
        const { x, y, width, height } = start.current;
        // It grows on both sides, so that its corner stays under the pointer.
        setSize({
          width: within(width + 2 * (clientX - x), smallest.width, innerWidth),
          height: within(height + 2 * (clientY - y), smallest.height, innerHeight),
        });
      },
      onPointerUp: end,
      onPointerCancel: end,
    },
  };
}

function within(length: number, least: number, ofWindow: number): number {
  return Math.max(least, Math.min(length, ofWindow * LARGEST_SHARE));
}
