import { Dialog as Primitive } from 'radix-ui';
import type { ComponentProps } from 'react';
import { CornerClose, DialogDescription, DialogHeader, DialogTitle } from './Dialog.tsx';
import { mergeClassNames } from './mergeClassNames.ts';
import { ModalContent, modalLayer, modalVeil } from './modal.tsx';

/** A panel that slides in from an edge of the window: holds the trigger and the content. */
export const Sheet = Primitive.Root;

/** The button that opens it; with `asChild`, the caller's own. */
export function SheetTrigger(props: ComponentProps<typeof Primitive.Trigger>) {
  return <Primitive.Trigger data-slot="sheet-trigger" {...props} />;
}

/** A button in it that closes it; with `asChild`, the caller's own. */
export function SheetClose(props: ComponentProps<typeof Primitive.Close>) {
  return <Primitive.Close data-slot="sheet-close" {...props} />;
}

/** Holds the veil and the panel at the page's end. */
export function SheetPortal({ children, ...rest }: ComponentProps<typeof Primitive.Portal>) {
  return (
    <Primitive.Portal {...rest}>
      <div
        data-slot="sheet-portal"
        className={mergeClassNames(
          modalLayer,
          'has-[>[data-state=closed]]:[animation-duration:var(--transition-duration-slow)]',
        )}
      >
        {children}
      </div>
    </Primitive.Portal>
  );
}

/** Dims the window under the panel. */
export function SheetOverlay({ className, ...rest }: ComponentProps<typeof Primitive.Overlay>) {
  return (
    <Primitive.Overlay
      data-slot="sheet-overlay"
      className={mergeClassNames(modalVeil, 'backdrop-blur-[3px]', className)}
      {...rest}
    />
  );
}

const sides = {
  right: 'top-0 right-0 bottom-toasts w-3/4 border-l [--edge:100%_0] sm:max-w-96',
  left: 'top-0 bottom-toasts left-0 w-3/4 border-r [--edge:-100%_0] sm:max-w-96',
  top: 'inset-x-0 top-0 border-b [--edge:0_-100%]',
  bottom: 'inset-x-0 bottom-toasts border-t [--edge:0_100%]',
};

interface SheetContentProps extends ComponentProps<typeof Primitive.Content> {
  side?: keyof typeof sides;
  /** For the veil. Where the panel changes all the time, `backdrop-blur-none`: the blur would be drawn anew each time. */
  overlayClassName?: string;
}

/** The panel. */
export function SheetContent({
  side = 'right',
  overlayClassName,
  className,
  children,
  ...rest
}: SheetContentProps) {
  return (
    <SheetPortal>
      <SheetOverlay className={overlayClassName} />
      <ModalContent
        of={Primitive.Content}
        data-slot="sheet-content"
        className={mergeClassNames(
          'fixed z-50 flex max-h-window flex-col gap-4 overflow-y-auto p-5 outline-none',
          'border-line bg-floating text-ink text-sm shadow-dialog',
          'animate-slide-in data-[state=closed]:animate-slide-out',
          sides[side],
          className,
        )}
        {...rest}
      >
        {children}
        <CornerClose />
      </ModalContent>
    </SheetPortal>
  );
}

/** Holds the title and the description. */
export function SheetHeader(props: ComponentProps<typeof DialogHeader>) {
  return <DialogHeader data-slot="sheet-header" {...props} />;
}

/** Names the panel. */
export function SheetTitle(props: ComponentProps<typeof DialogTitle>) {
  return <DialogTitle data-slot="sheet-title" {...props} />;
}

/** Says what the panel is for. */
export function SheetDescription(props: ComponentProps<typeof DialogDescription>) {
  return <DialogDescription data-slot="sheet-description" {...props} />;
}
