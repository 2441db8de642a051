import { type DragEvent, useState } from 'react';

/** Has an element take files from the desktop. `isOver` says that some are held over it. */
export function useDropArea(onDrop: (event: globalThis.DragEvent) => void) {
  const [isOver, setOver] = useState(false);
  const take = (event: DragEvent) => {
    if (!event.dataTransfer.types.includes('Files')) return;
    event.preventDefault();
    event.dataTransfer.dropEffect = 'copy';
    setOver(true);
  };
  const area = {
    onDragEnter: take,
    onDragOver: take,
    onDragLeave(event: DragEvent) {
      // The event also comes when the pointer moves on to something within the element.
      if (!event.currentTarget.contains(event.relatedTarget as Node | null)) setOver(false);
    },
    onDrop(event: DragEvent) {
      if (!event.dataTransfer.types.includes('Files')) return;
      event.preventDefault();
      setOver(false);
      onDrop(event.nativeEvent);
    },
  };
  return { isOver, area };
}
