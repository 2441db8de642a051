import { useCapabilityGate } from '../../connections/index.ts';
import {
  Button,
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
  InlineNotice,
} from '../../ui/index.ts';
import { PresignedUrlDialog, type PresignedUrlDialogProps } from './PresignedUrlDialog.tsx';

/** The dialog for a link, or why the connection's provider has no such links. */
export function GatedPresignedUrlDialog(props: PresignedUrlDialogProps) {
  const { isOpen, onOpenChange } = props;
  const { state, providerLabel = 'this provider', reason } = useCapabilityGate('presignedUrls');
  if (state !== 'blocked') return <PresignedUrlDialog {...props} />;
  return (
    <Dialog open={isOpen} onOpenChange={onOpenChange}>
      <DialogContent className="max-w-md">
        <DialogHeader>
          <DialogTitle>Presigned URLs</DialogTitle>
          <DialogDescription>Not supported by {providerLabel}</DialogDescription>
        </DialogHeader>
        <InlineNotice>{reason}</InlineNotice>
        <DialogFooter>
          <Button onClick={() => onOpenChange(false)}>OK</Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
