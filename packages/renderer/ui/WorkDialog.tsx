import { type ReactNode, useRef } from 'react';
import { Dialog, type DialogContentProps, DialogDescription, DialogTitle } from './Dialog.tsx';
import { FramedDialogContent, FramedDialogHeader } from './FramedDialog.tsx';
import { mergeClassNames } from './mergeClassNames.ts';

interface Props extends Pick<DialogContentProps, 'onOpenAutoFocus' | 'hideClose'> {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  title: ReactNode;
  description: ReactNode;
  className?: string;
  children: ReactNode;
}

/** A tall dialog to work in. While something in it is `data-unsaved`, a click beside it does not close it. */
export function WorkDialog({ open, onOpenChange, title, description, className, children, ...rest }: Props) {
  const content = useRef<HTMLDivElement>(null);
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <FramedDialogContent
        ref={content}
        className={mergeClassNames('dialog-tall max-w-3xl', className)}
        onInteractOutside={(event) => {
          if (content.current?.querySelector('[data-unsaved]')) event.preventDefault();
        }}
        {...rest}
      >
        <FramedDialogHeader>
          <DialogTitle>{title}</DialogTitle>
          {/* A low window has no room for more than the work itself. */}
          <DialogDescription className="[@media(height<700px)]:sr-only">{description}</DialogDescription>
        </FramedDialogHeader>
        {children}
      </FramedDialogContent>
    </Dialog>
  );
}
