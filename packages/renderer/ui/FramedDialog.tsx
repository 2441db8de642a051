import type { ComponentProps } from 'react';
import { DialogContent, type DialogContentProps, DialogFooter, DialogHeader } from './Dialog.tsx';
import { mergeClassNames } from './mergeClassNames.ts';

/** A dialog whose header and footer stay in place while its `DialogBody` scrolls. */
export function FramedDialogContent({ className, ...rest }: DialogContentProps) {
  return (
    <DialogContent
      className={mergeClassNames('flex flex-col gap-0 overflow-hidden p-0', className)}
      {...rest}
    />
  );
}

/** Holds the title and the description. */
export function FramedDialogHeader({ className, ...rest }: ComponentProps<'div'>) {
  return (
    <DialogHeader
      data-slot="framed-dialog-header"
      className={mergeClassNames('shrink-0 border-line border-b px-5 pt-5 pb-4', className)}
      {...rest}
    />
  );
}

/** What the dialog is about. */
export function DialogBody({ className, ...rest }: ComponentProps<'div'>) {
  return (
    <div
      data-slot="dialog-body"
      className={mergeClassNames(
        // What is placed absolutely in it, such as the hidden input of a choice, scrolls with it.
        'relative min-h-0 flex-1 overflow-y-auto py-5 pr-3 pl-5 [scrollbar-gutter:stable]',
        className,
      )}
      {...rest}
    />
  );
}

/** Holds the buttons; the one that does it stands last. */
export function FramedDialogFooter({ className, ...rest }: ComponentProps<'div'>) {
  return (
    <DialogFooter
      data-slot="framed-dialog-footer"
      className={mergeClassNames('shrink-0 border-line border-t px-5 py-3', className)}
      {...rest}
    />
  );
}
