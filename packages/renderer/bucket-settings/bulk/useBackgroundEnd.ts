import { useIsSeen } from '../../hooks/useIsSeen.ts';
import { type ToastRequest, UNTIL_CLOSED, useToast } from '../../ui/index.ts';
import type { ToolDialogProps } from '../../window/index.ts';

/** What dialogs that were closed have kept, by the objects that they are opened for again. */
const keptFor = new WeakMap<ToolDialogProps['items'], unknown>();

type Dialog = Pick<ToolDialogProps, 'isOpen' | 'bucketName' | 'items' | 'openTool'>;

/** For the dialog of a selection's tool, whose runs may end after it was closed. */
export function useBackgroundEnd<Kept>(tool: string, { isOpen, bucketName, items, openTool }: Dialog) {
  const { push } = useToast();
  const isSeen = useIsSeen(isOpen);
  return {
    /** What the run left that this dialog was opened for again. */
    kept: keptFor.get(items) as Kept | undefined,
    /** Tells how a run ended. If some objects have failed and nobody saw it, the toast leads to them with what is `kept`. */
    tellEnd(toast: ToastRequest, failed: Dialog['items'] = [], kept?: Kept): void {
      const isMissed = !isSeen.current && toast.variant === 'error';
      const onClick = () => openTool(tool, { bucketName, items: failed, hiddenCount: 0 });
      if (failed.length > 0) keptFor.set(failed, kept);
      push({
        ...toast,
        ...(isMissed && { duration: UNTIL_CLOSED }),
        ...(isMissed && failed.length > 0 && { action: { label: 'Show failures', onClick } }),
      });
    },
  };
}
