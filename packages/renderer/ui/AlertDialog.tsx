import { AlertDialog as Primitive } from 'radix-ui';
import type { ComponentProps } from 'react';
import { Button, type ButtonProps } from './Button.tsx';
import { DialogFooter, dialogFrame } from './Dialog.tsx';
import { ModalDescription, ModalTitle } from './ModalText.tsx';
import { mergeClassNames } from './mergeClassNames.ts';
import { keepFocus, ModalContent, modalLayer, modalVeil } from './modal.tsx';

/** A question that must be answered: a click beside it does nothing, Escape is "Cancel". */
export const AlertDialog = Primitive.Root;

/** The question's frame. */
export function AlertDialogContent({ className, ...rest }: ComponentProps<typeof Primitive.Content>) {
  return (
    <Primitive.Portal>
      <div data-slot="alert-dialog-portal" className={modalLayer}>
        <Primitive.Overlay onMouseDown={keepFocus} className={modalVeil} />
        <ModalContent
          of={Primitive.Content}
          data-slot="alert-dialog-content"
          className={mergeClassNames(dialogFrame, 'grid max-w-md gap-5 overflow-y-auto p-5', className)}
          {...rest}
        />
      </div>
    </Primitive.Portal>
  );
}

/** Holds the title and the description. */
export function AlertDialogHeader({ className, ...rest }: ComponentProps<'div'>) {
  return <div className={mergeClassNames('flex flex-col gap-1.5', className)} {...rest} />;
}

/** Holds the buttons; the one that does it stands last. */
export const AlertDialogFooter = DialogFooter;

/** The question. */
export function AlertDialogTitle(props: ComponentProps<typeof Primitive.Title>) {
  return <ModalTitle of={Primitive.Title} {...props} />;
}

/** What the answer leads to. */
export function AlertDialogDescription(props: ComponentProps<typeof Primitive.Description>) {
  return <ModalDescription of={Primitive.Description} {...props} />;
}

/** Does it, and closes the dialog unless its click handler prevents that. */
export function AlertDialogAction(props: ButtonProps) {
  return (
    <Primitive.Action asChild>
      <Button {...props} />
    </Primitive.Action>
  );
}

/** Closes the dialog; has the focus when it opens. */
export function AlertDialogCancel({ variant = 'outline', ...rest }: ButtonProps) {
  return (
    <Primitive.Cancel asChild>
      <Button variant={variant} {...rest} />
    </Primitive.Cancel>
  );
}
