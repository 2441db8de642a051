import type { DialogContentProps } from './Dialog.tsx';
import { FramedDialogContent } from './FramedDialog.tsx';
import { mergeClassNames } from './mergeClassNames.ts';

/** The wide dialog of a tool. Its header stays in place while its `ToolDialogBody` scrolls. */
export function ToolDialogContent({ className, ...rest }: DialogContentProps) {
  return <FramedDialogContent className={mergeClassNames('w-[95%] max-w-5xl', className)} {...rest} />;
}

export {
  DialogBody as ToolDialogBody,
  FramedDialogFooter as ToolDialogFooter,
  FramedDialogHeader as ToolDialogHeader,
} from './FramedDialog.tsx';
