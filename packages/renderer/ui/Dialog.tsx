import { X } from 'lucide-react';
import { Dialog as Primitive } from 'radix-ui';
import type { ComponentProps } from 'react';
import { Button } from './Button.tsx';
import { ModalDescription, ModalTitle } from './ModalText.tsx';
import { mergeClassNames } from './mergeClassNames.ts';
import { focusSurface, keepFocus, ModalContent, modalLayer, modalVeil } from './modal.tsx';

/** A modal dialog: `open` says whether it shows, `onOpenChange` is asked for another state. */
export const Dialog = Primitive.Root;

/** How a dialog lies in the middle of the window, comes and goes. Toasts move it only as far as they must. */
export const dialogFrame = [
  'dialog-frame fixed inset-0 z-50 m-auto h-fit max-h-[calc(var(--room)-3rem)] w-[calc(100%-3rem)] outline-none',
  'translate-y-[min(0px,var(--room)-50dvh-50%-1.5rem)]',
  'rounded-lg border border-line bg-floating text-ink text-sm shadow-dialog',
  'animate-dialog-in data-[state=closed]:animate-dialog-out',
].join(' ');

export interface DialogContentProps extends ComponentProps<typeof Primitive.Content> {
  /** Leaves out the button in the corner. Escape still asks to close. */
  hideClose?: boolean;
}

/** What the keyboard can begin with in a dialog. */
const usable =
  ':is(a[href], button, input, select, textarea, [tabindex="0"]):not(:disabled, [data-slot=dialog-close])';

/** The dialog's frame, 32 rem wide unless a `max-w-` class says otherwise. */
export function DialogContent({
  hideClose = false,
  className,
  children,
  onOpenAutoFocus = (event) => {
    // While there is nothing else yet, Enter would close the dialog again.
    if (!(event.currentTarget as HTMLElement).querySelector(usable)) focusSurface(event);
  },
  ...rest
}: DialogContentProps) {
  return (
    <Primitive.Portal>
      <div data-slot="dialog-portal" className={modalLayer}>
        <Primitive.Overlay onMouseDown={keepFocus} className={modalVeil} />
        <ModalContent
          of={Primitive.Content}
          data-slot="dialog-content"
          className={mergeClassNames(
            dialogFrame,
            'grid gap-4 overflow-y-auto p-5',
            !className?.includes('max-w-') && 'max-w-lg',
            className,
          )}
          onOpenAutoFocus={onOpenAutoFocus}
          {...rest}
        >
          {children}
          {!hideClose && <CornerClose data-slot="dialog-close" />}
        </ModalContent>
      </div>
    </Primitive.Portal>
  );
}

/** The button in the corner of a modal surface that closes it. */
export function CornerClose(props: ComponentProps<typeof Primitive.Close>) {
  return (
    <Primitive.Close asChild {...props}>
      <Button variant="ghost" size="icon" className="absolute top-4.5 right-3.5 size-compact text-muted">
        <X aria-hidden />
        <span className="sr-only">Close</span>
      </Button>
    </Primitive.Close>
  );
}

/** Holds the title and the description. */
export function DialogHeader({ className, ...rest }: ComponentProps<'div'>) {
  return <div className={mergeClassNames('flex flex-col gap-1', className)} {...rest} />;
}

/** Holds the buttons; the one that does it stands last. */
export function DialogFooter({ className, ...rest }: ComponentProps<'div'>) {
  return <div className={mergeClassNames('flex flex-wrap justify-end gap-2', className)} {...rest} />;
}

/** Names the dialog. */
export function DialogTitle(props: ComponentProps<typeof Primitive.Title>) {
  return <ModalTitle of={Primitive.Title} {...props} />;
}

/** Says what the dialog is for. */
export function DialogDescription(props: ComponentProps<typeof Primitive.Description>) {
  return <ModalDescription of={Primitive.Description} {...props} />;
}
