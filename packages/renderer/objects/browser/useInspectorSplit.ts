/*
 * Lets the user move the separator between the list and the Inspector by pointer or keyboard. Both
 * ways end in the store's split ratio, the list's share of the width, which is read back from
 * there on render.
 */
import { type KeyboardEvent, type PointerEvent, useRef, useState } from 'react';
import { useStore } from 'zustand';
import { INSPECTOR_SPLIT_MAX, INSPECTOR_SPLIT_MIN, inspectorStore } from '../../window/index.ts';

/**
 * One press of an arrow key moves a twentieth of the width.
 */
const step = 0.05;

/** How the width is divided between the list and the Inspector, and the ways to change that. */
export function useInspectorSplit() {
  const listRatio = useStore(inspectorStore, ({ splitRatio }) => splitRatio);
  const [dragging, setDragging] = useState(false);
  /** Holds both. */
  const frame = useRef<HTMLDivElement>(null);
  const { setSplitRatio } = inspectorStore.getState();

  return {
    frame,
    separator: {
      listRatio,
      dragging,
      onSeparatorPointerDown(event: PointerEvent) {
        event.preventDefault();
        // Moves keep coming to the separator even when the pointer runs ahead of it.
        event.currentTarget.setPointerCapture(event.pointerId);
        setDragging(true);
      },
      onSeparatorPointerMove({ clientX }: PointerEvent) {
        const { left, width } = frame.current!.getBoundingClientRect();
        // In a frame 1,000 wide that starts at 200, a pointer at 800 gives 0.6. A frame without
        // width would divide by zero.
        if (dragging && width > 0) setSplitRatio((clientX - left) / width);
      },
      // The browser ends the capture by itself.
      onSeparatorPointerUp: () => setDragging(false),
      onSeparatorKeyDown(event: KeyboardEvent) {
        const ratios: Record<string, number> = {
          ArrowLeft: listRatio - step,
          ArrowRight: listRatio + step,
          Home: INSPECTOR_SPLIT_MIN,
          End: INSPECTOR_SPLIT_MAX,
        };
        // Other keys, such as Tab, keep their usual effect.
        if (!Object.hasOwn(ratios, event.key)) return;
        event.preventDefault();
        setSplitRatio(ratios[event.key]!);
      },
    },
  };
}
