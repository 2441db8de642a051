import type { ComponentProps } from 'react';
import type { DialogContentProps } from './Dialog.tsx';
import { FramedDialogContent } from './FramedDialog.tsx';
import { mergeClassNames } from './mergeClassNames.ts';

/** The wide dialog of a tool. Its header stays in place while its `ToolDialogBody` scrolls. */
export function ToolDialogContent({ className, ...rest }: DialogContentProps) {
  return <FramedDialogContent className={mergeClassNames('w-[95%] max-w-5xl', className)} {...rest} />;
}

/** What it is to work on, below its header. */
export function ToolDialogToolbar({ className, ...rest }: ComponentProps<'div'>) {
  return (
    <div
      data-slot="tool-dialog-toolbar"
      className={mergeClassNames('grid shrink-0 gap-3 border-line border-b px-5 py-3', className)}
      {...rest}
    />
  );
}

/** One line at its foot that says where and with what it works. */
export function ToolDialogStatusBar({ className, ...rest }: ComponentProps<'div'>) {
  return (
    <div
      data-slot="tool-dialog-status-bar"
      className={mergeClassNames(
        'flex min-w-0 shrink-0 items-center gap-2 whitespace-nowrap text-muted text-xs',
        className,
      )}
      {...rest}
    />
  );
}

/** A part of it with a border of its own. */
export function ToolDialogPanel({ className, ...rest }: ComponentProps<'section'>) {
  return (
    <section
      data-slot="tool-dialog-panel"
      className={mergeClassNames('overflow-hidden rounded-md border border-line-strong', className)}
      {...rest}
    />
  );
}

/** What the tool has to say: it scrolls, and screen readers tell what is new. */
export function ToolDialogOutput({ className, ...rest }: ComponentProps<'section'>) {
  return (
    <ToolDialogPanel
      data-slot="tool-dialog-output"
      aria-live="polite"
      // So that the keyboard can scroll it.
      tabIndex={0}
      className={mergeClassNames('overflow-y-auto', className)}
      {...rest}
    />
  );
}

export {
  DialogBody as ToolDialogBody,
  FramedDialogFooter as ToolDialogFooter,
  FramedDialogHeader as ToolDialogHeader,
} from './FramedDialog.tsx';
