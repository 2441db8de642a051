import { type KeyboardEvent, type MouseEvent, useState } from 'react';
import { isApplePlatform, type ObjectListItem } from '../../window/index.ts';
import type { OpenItemMenu } from './ItemButtons.tsx';
import type { ItemActions } from './itemActions.ts';

/**
 * How a row or card answers the pointer and the keyboard: it opens its item, checks it when Ctrl, ⌘ or Shift is held, and
 * opens a file's menu where it was asked for.
 * The element with its `ItemButtons` needs the `data-slot` "item-buttons".
 */
export function useItemGestures({ key, isFolder }: ObjectListItem, actions: ItemActions) {
  const [menu, setMenu] = useState<OpenItemMenu>();
  const [wasUsed, setUsed] = useState(false);
  const open = () => (isFolder ? actions.onFolderClick(key) : actions.onFileClick(key));
  const beginToUse = () => {
    setUsed(true);
    if (isFolder) actions.onFolderIntent?.(key);
  };
  const openMenuHere = (event: MouseEvent) => {
    event.preventDefault();
    if (!isOwn(event)) return;
    const buttons = event.currentTarget.querySelector('[data-slot=item-buttons]')!;
    const { left, top } = buttons.getBoundingClientRect();
    setMenu({ id: event.timeStamp, place: { left: event.clientX - left, top: event.clientY - top } });
  };

  return {
    menu,
    setMenu,
    /** The item was pointed at, or had the keyboard's focus. */
    wasUsed,
    gestures: {
      onMouseDown({ shiftKey }: MouseEvent) {
        // Text that is marked anywhere would be marked as far as here.
        if (shiftKey) getSelection()?.removeAllRanges();
      },
      onClick(event: MouseEvent) {
        if (!isOwn(event) || (event.target as Element).closest('button, input')) return;
        const { shiftKey, metaKey, ctrlKey, detail } = event;
        if (!shiftKey && !metaKey && !ctrlKey) open();
        // A double click checks once. On a Mac, Ctrl stands for the right button.
        else if (detail <= 1 && (shiftKey || metaKey || !isApplePlatform()))
          actions.onToggleSelect(key, { range: shiftKey });
      },
      onKeyDown(event: KeyboardEvent) {
        // What comes from a control within is that control's own.
        if (event.target !== event.currentTarget || (event.key !== 'Enter' && event.key !== ' ')) return;
        event.preventDefault();
        // Held down, the key would open one folder after the other.
        if (!event.repeat) open();
      },
      onPointerEnter: beginToUse,
      onFocus: beginToUse,
      onContextMenu: isFolder ? undefined : openMenuHere,
    },
  };
}

/** The menu counts as inside the item, though it is drawn elsewhere. */
function isOwn({ target, currentTarget }: MouseEvent): boolean {
  return currentTarget.contains(target as Element);
}
