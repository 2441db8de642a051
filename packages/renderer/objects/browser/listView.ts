import { type RefObject, useEffect, useLayoutEffect } from 'react';
import { isNearListEnd } from '../../ui/index.ts';
import type { ObjectListItem } from '../../window/index.ts';
import type { ObjectSort, SortColumn } from '../listing/sortObjects.ts';
import type { ItemActions } from '../rows/itemActions.ts';
import type { SelectAllProps } from './SelectAllBox.tsx';

/** How many loaded items are left below those in sight when more are loaded. */
const itemsAhead = 300;

/** What the keys need of the table or the gallery. */
export interface ListHandle {
  scrollToRow: (index: number) => void;
  /** The row or card that a key leads to from this one; undefined when the key does not move. */
  rowAfter: (key: string, index: number) => number | undefined;
}

/** What the table and the gallery are given alike. */
export interface ListViewProps extends SelectAllProps {
  handle: RefObject<ListHandle | null>;
  /** The scrolling container. */
  box: RefObject<HTMLElement | null>;
  label: string;
  items: readonly ObjectListItem[];
  actions: ItemActions;
  sort: ObjectSort | undefined;
  onSort: (column: SortColumn) => void;
  /** The object that the Inspector shows. */
  inspectedKey: string | undefined;
  /** Being deleted. */
  deletedKeys: ReadonlySet<string>;
  /** Being downloaded. */
  downloadedKeys: ReadonlySet<string>;
  /** Given while the next page may be read. */
  onNearEnd: (() => void) | undefined;
  /** Told when rows or cards may have come or gone. */
  onDrawn: () => void;
}

/** Begins at the top, before what is in sight is measured: the folder before this one may have been scrolled. */
export function useStartAtTop(box: ListViewProps['box']): void {
  useLayoutEffect(() => {
    if (box.current) box.current.scrollTop = 0;
  }, [box]);
}

/** Asks for more when the mounted items, which end before `end`, come near the last one. */
export function useNearEnd({ items, onNearEnd }: ListViewProps, end: number): void {
  const isNearEnd = isNearListEnd({ count: items.length, end, threshold: itemsAhead });
  useEffect(() => {
    if (isNearEnd) onNearEnd?.();
  }, [isNearEnd, onNearEnd]);
}
