import { type ReactNode, useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react';
import { createPortal } from 'react-dom';
import { Button } from './Button.tsx';
import { mergeClassNames } from './mergeClassNames.ts';
import { keepOpeners } from './modal.tsx';
import { Spinner } from './Spinner.tsx';
import { visibleNode } from './visibleNode.ts';

const blocked = ['keydown', 'pointerdown'] as const;

interface BusyOverlayProps {
  message: string;
  /** What exactly runs. */
  detail?: ReactNode;
  /** False only holds the input back: what is over in a moment would flicker. */
  isSeen?: boolean;
  /** Called by Escape and by a button, which is not there without it. */
  onCancel?: () => void;
}

/** Covers the window while something runs that must not be disturbed, and says what. */
export function BusyOverlay({ message, detail, isSeen = true, onCancel }: BusyOverlayProps) {
  const cover = useRef<HTMLDialogElement>(null);
  const cancelByKey = useEffectEvent(() => onCancel?.());

  useLayoutEffect(() => {
    const dialog = cover.current!;
    keepOpeners(dialog);
    // The browser itself makes the rest of the page inert and gives the focus back at the end.
    dialog.showModal();
    // Not its button: the key that has begun this may still be down.
    dialog.focus();
    return () => dialog.close();
  }, []);

  useEffect(() => {
    // The window's own shortcuts, and the dialogs and menus underneath, listen on the document.
    const stop = (event: Event) => {
      event.stopImmediatePropagation();
      if (event instanceof KeyboardEvent && event.key === 'Escape') cancelByKey();
    };
    for (const type of blocked) window.addEventListener(type, stop, true);
    return () => {
      for (const type of blocked) window.removeEventListener(type, stop, true);
    };
  }, []);

  return createPortal(
    <dialog
      ref={cover}
      tabIndex={-1}
      data-slot="busy-overlay"
      aria-label={message}
      onCancel={(event) => event.preventDefault()}
      closedby="none"
      className={mergeClassNames(
        'pointer-events-auto m-auto max-w-96 cursor-wait rounded-lg border border-line bg-floating p-5 text-ink text-sm shadow-dialog outline-none',
        isSeen ? 'animate-fade-in backdrop:bg-canvas/85' : 'opacity-0 backdrop:bg-transparent',
      )}
    >
      <div role="status" className="flex gap-3">
        <Spinner className="mt-0.5 shrink-0 text-accent" />
        <div className="min-w-0">
          <p className="font-medium">{message}</p>
          {detail && <p className="wrap-anywhere mt-0.5 text-muted">{visibleNode(detail)}</p>}
        </div>
      </div>
      {isSeen && onCancel && (
        <div className="mt-4 flex justify-end">
          <Button variant="outline" size="sm" onClick={onCancel}>
            Cancel
          </Button>
        </div>
      )}
    </dialog>,
    document.body,
  );
}
