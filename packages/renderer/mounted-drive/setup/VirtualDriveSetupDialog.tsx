/*
 * Frames the setup guide as a dialog of its own. It connects the hook that looks up what the
 * computer has with the guide that shows it, and hands open and onOpenChange straight to the
 * dialog.
 */
import { HardDrive } from 'lucide-react';
import {
  Dialog,
  DialogBody,
  DialogDescription,
  DialogTitle,
  FramedDialogContent,
  FramedDialogHeader,
} from '../../ui/index.ts';
import { useVirtualDrivePrerequisites } from './useVirtualDrivePrerequisites.ts';
import { VirtualDriveSetupGuide } from './VirtualDriveSetupGuide.tsx';

/** What drives need on this computer, by itself. */
export function VirtualDriveSetupDialog(props: { open: boolean; onOpenChange: (open: boolean) => void }) {
  // The check starts when this component mounts, not when open changes. The host gives each
  // request a new key, which remounts it and so checks again.
  const { setup, checking, recheck } = useVirtualDrivePrerequisites();
  return (
    <Dialog {...props}>
      <FramedDialogContent className="max-w-2xl">
        <FramedDialogHeader>
          <DialogTitle>
            <HardDrive aria-hidden className="mr-2 inline size-4 align-[-0.15em] text-muted" />
            Virtual drive setup
          </DialogTitle>
          <DialogDescription>
            Virtual Drive mounts S3 through the open-source rclone and your operating system's FUSE layer.
            Install them yourself with the official steps below; Corvane never downloads or runs installers.
          </DialogDescription>
        </FramedDialogHeader>
        <DialogBody>
          <VirtualDriveSetupGuide setup={setup} checking={checking} onRecheck={recheck} />
        </DialogBody>
      </FramedDialogContent>
    </Dialog>
  );
}
