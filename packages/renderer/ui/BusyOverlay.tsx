import { useEffect, useLayoutEffect, useRef } from 'react';
import { createPortal } from 'react-dom';
import { keepOpeners } from './modal.tsx';
import { Spinner } from './Spinner.tsx';

const blocked = ['keydown', 'pointerdown'] as const;

/** Covers the window while something runs that must not be disturbed, and says what. */
export function BusyOverlay({ message }: { message: string }) {
  const cover = useRef<HTMLDialogElement>(null);

  useLayoutEffect(() => {
    const dialog = cover.current!;
    keepOpeners(dialog);
    // The browser itself makes the rest of the page inert and gives the focus back at the end.
    dialog.showModal();
    return () => dialog.close();
  }, []);

  useEffect(() => {
    // The window's own shortcuts, and the dialogs and menus underneath, listen on the document.
    const stop = (event: Event) => event.stopImmediatePropagation();
    for (const type of blocked) window.addEventListener(type, stop, true);
    return () => {
      for (const type of blocked) window.removeEventListener(type, stop, true);
    };
  }, []);

  return createPortal(
    <dialog
      ref={cover}
      data-slot="busy-overlay"
      aria-label={message}
      onCancel={(event) => event.preventDefault()}
      closedby="none"
      className="pointer-events-auto m-auto cursor-wait rounded-lg border border-line bg-floating px-5 py-4 text-ink text-sm shadow-dialog outline-none backdrop:bg-canvas/85 open:animate-fade-in"
    >
      <p role="status" className="flex items-center gap-3">
        <Spinner className="text-accent" />
        {message}
      </p>
    </dialog>,
    document.body,
  );
}
