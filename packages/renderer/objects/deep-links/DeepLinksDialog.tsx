/*
 * Wraps the link panel in a dialog and fills it from two sides: the bucket and folder come from
 * the props, the profile and region from the connection. The panel does the rest, including
 * leaving out a region that a link cannot carry. An edited prefix stays within the panel, as no
 * handler for it is passed.
 */
import { useStore } from 'zustand';
import { credentialsStore, useEffectiveRegion } from '../../connections/index.ts';
import {
  Button,
  Dialog,
  DialogBody,
  DialogDescription,
  DialogTitle,
  FramedDialogContent,
  FramedDialogFooter,
  FramedDialogHeader,
} from '../../ui/index.ts';
import type { ToolDialogProps } from '../../window/index.ts';
import { DeepLinkPanel } from './DeepLinkPanel.tsx';

/**
 * Takes just the part of the tool props that it uses, so a test can render it with these four
 * alone.
 */
type Props = Pick<ToolDialogProps, 'isOpen' | 'onOpenChange' | 'bucketName' | 'currentPath'>;

/** Makes a link to the shown folder, on the connection in use. */
export function DeepLinksDialog({ isOpen, onOpenChange, bucketName, currentPath }: Props) {
  // Selecting the one field keeps other changes in the store from rendering the dialog again.
  const profile = useStore(credentialsStore, (state) => state.profileName);
  const region = useEffectiveRegion();
  return (
    <Dialog open={isOpen} onOpenChange={onOpenChange}>
      <FramedDialogContent>
        <FramedDialogHeader>
          <DialogTitle>Deep Links</DialogTitle>
          <DialogDescription>Bring others to this folder in their own Corvane.</DialogDescription>
        </FramedDialogHeader>
        <DialogBody>
          <DeepLinkPanel bucket={bucketName} prefix={currentPath} profile={profile} region={region} />
        </DialogBody>
        <FramedDialogFooter>
          <Button variant="outline" onClick={() => onOpenChange(false)}>
            Close
          </Button>
        </FramedDialogFooter>
      </FramedDialogContent>
    </Dialog>
  );
}
