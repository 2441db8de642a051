/*
 * Asks for confirmation, sends the deletion and tells the outcome in a toast. The parent owns
 * whether it is open and which annotation it is about; confirming runs the request and then calls
 * onClose, whether it succeeded or not.
 */
import { messageOf } from '../../answers/messageOf.ts';
import { useSingleFlight } from '../../requests/index.ts';
import { ConfirmDialog, ExactName, useToast } from '../../ui/index.ts';
import { useDeleteObjectAnnotation } from './useChangeAnnotation.ts';

interface Props {
  isOpen: boolean;
  onClose: () => void;
  bucketName: string;
  objectKey: string;
  /**
   * Undefined as long as the object's ETag is not known; it is passed on with the request as it
   * is.
   */
  objectETag: string | undefined;
  name: string;
}

/** Asks before an annotation is deleted, and deletes it. */
export function DeleteAnnotationDialog({ isOpen, onClose, bucketName, objectKey, objectETag, name }: Props) {
  const { push } = useToast();
  const deleteAnnotation = useDeleteObjectAnnotation();
  const { run, isPending } = useSingleFlight(async () => {
    try {
      await deleteAnnotation({ bucketName, key: objectKey, name, objectETag });
      push({ variant: 'success', title: 'Annotation deleted', message: `"${name}" was removed.` });
    } catch (error) {
      // The dialog closes after a failure too, so this toast is where the user learns the reason.
      push({
        variant: 'error',
        title: "Couldn't delete annotation",
        message: messageOf(error, ''),
        duration: 10_000,
      });
    }
    // Stands after the try block to run for both outcomes. Trying again means opening the dialog
    // anew.
    onClose();
  });
  return (
    <ConfirmDialog
      open={isOpen}
      onOpenChange={onClose}
      title="Delete annotation?"
      description={
        <div className="wrap-anywhere grid max-h-60 gap-2 overflow-y-auto">
          <p>
            This permanently deletes the annotation{' '}
            <ExactName name={name} className="font-semibold text-ink" /> from{' '}
            <ExactName name={`s3://${bucketName}/${objectKey}`} />.
          </p>
          <p>The object itself is not changed. The annotation table drops the row within about an hour.</p>
        </div>
      }
      confirmLabel="Delete annotation"
      pendingLabel="Deleting…"
      isPending={isPending}
      onConfirm={run}
    />
  );
}
