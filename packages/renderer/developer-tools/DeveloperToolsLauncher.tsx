/*
 * Shows the developer tools as a grid of buttons, built from the developerTools table. It appears
 * when DeveloperToolsDialog has no tab; a click calls openTool with the same kind of dialog and
 * the tool's tab, and that tab decides which tool is drawn next. The bucket and the current path
 * are handed on, so the chosen tool opens in the same place.
 */
import { useIsAws } from '../connections/index.ts';
import {
  Button,
  Dialog,
  DialogBody,
  DialogDescription,
  DialogTitle,
  FramedDialogContent,
  FramedDialogHeader,
} from '../ui/index.ts';
import type { ToolDialogProps } from '../window/index.ts';
import { developerTools } from './developerTools.ts';

type Props = Pick<ToolDialogProps, 'isOpen' | 'onOpenChange' | 'bucketName' | 'currentPath' | 'openTool'>;

/** The developer tools to choose from. The chosen one takes this dialog's place. */
export function DeveloperToolsLauncher({ isOpen, onOpenChange, bucketName, currentPath, openTool }: Props) {
  // Decides which description is shown under a label. A tool without a text for other services
  // falls back to its usual one, so `elsewhere` is needed only where the two differ.
  const isAws = useIsAws();
  return (
    <Dialog open={isOpen} onOpenChange={onOpenChange}>
      <FramedDialogContent className="max-w-dialog">
        <FramedDialogHeader>
          <DialogTitle className="wrap-anywhere pr-8">Modern Dev Tools — {bucketName}</DialogTitle>
          <DialogDescription>Advanced developer workflows and utilities</DialogDescription>
        </FramedDialogHeader>
        <DialogBody className="grid auto-rows-fr grid-cols-2 gap-3">
          {developerTools.map(({ tab, label, description, elsewhere = description, icon: Icon }) => (
            <Button
              key={tab}
              variant="outline"
              className="h-auto items-start justify-start gap-3 whitespace-normal p-3 text-left"
              onClick={() => openTool('developer-tool', { bucketName, currentPath, tab })}
            >
              <Icon aria-hidden className="mt-0.5 text-accent" />
              <span className="grid gap-0.5">
                <span>{label}</span>
                <span className="font-normal text-muted text-xs">{isAws ? description : elsewhere}</span>
              </span>
            </Button>
          ))}
        </DialogBody>
      </FramedDialogContent>
    </Dialog>
  );
}
