import { type FocusEvent, type RefObject, useCallback, useLayoutEffect, useRef } from 'react';

export type ListFocus = ReturnType<typeof useListFocus>;

/**
 * Keeps the keyboard in the list. When what had the focus is gone, as after a folder was opened or a row deleted, the
 * list takes it, and gives it on to the row in that place as soon as it is there.
 */
export function useListFocus(place: string, count: number, box: RefObject<HTMLElement | null>) {
  const isInside = useRef(false);
  /** The row that has the focus, or had it last, and where that was. */
  const last = useRef({ place, index: 0 });

  const rowElement = (index: number) =>
    box.current?.querySelector<HTMLElement>(`[data-row-index="${index}"]`);

  /** To be called whenever rows may have come or gone. */
  // biome-ignore lint/correctness/useExhaustiveDependencies: the function before it is the same each time
  const settle = useCallback(() => {
    const list = box.current;
    if (isInside.current && document.activeElement === document.body) list?.focus({ preventScroll: true });
    // Who came with the mouse needs no row: a folder would be read that nobody means to open.
    if (!list || document.activeElement !== list || !list.matches(':focus-visible')) return;
    const index = last.current.place === place ? last.current.index : 0;
    rowElement(Math.min(index, count - 1))?.focus({ preventScroll: true });
  }, [box, place, count]);
  useLayoutEffect(settle);

  return {
    settle,
    /** The row that the keys start from; -1 before there was one. */
    currentRow: () => (last.current.place === place ? last.current.index : -1),
    /** Lets the keys start from the row, and the list give it the focus that is lost elsewhere. */
    startFrom(index: number) {
      last.current = { place, index };
    },
    /** Moves the focus to the row, at once or when it is there. */
    focusRow(index: number) {
      last.current = { place, index };
      (rowElement(index) ?? box.current)?.focus({ preventScroll: true });
    },
    /** For the element around everything whose focus the list inherits. */
    watch: {
      onFocus({ currentTarget, target }: FocusEvent) {
        // The dialogs' events come here too.
        if (!currentTarget.contains(target)) return;
        isInside.current = true;
        const row = target.closest<HTMLElement>('[data-row-index]');
        if (row) last.current = { place, index: Number(row.dataset.rowIndex) };
        if (target === box.current) settle();
      },
      onBlur() {
        isInside.current = false;
      },
    },
  };
}
