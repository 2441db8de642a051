/*
 * Words the question that comes before a deletion and leaves the rest to its caller. It keeps no
 * state: whether it is open, which id it names and whether the deletion is running all come in as
 * props.
 */
import { ConfirmDialog, ExactName } from '../../ui/index.ts';

interface Props {
  isOpen: boolean;
  bucketName: string;
  id: string;
  isPending: boolean;
  /**
   * Called on every change of the open state that the dialog reports, without being told the new
   * one, so it should do no more than close.
   */
  onCancel: () => void;
  onConfirm: () => void;
}

/** Asks before a configuration of Intelligent-Tiering is deleted. */
export function DeleteTieringDialog({ isOpen, bucketName, id, isPending, onCancel, onConfirm }: Props) {
  return (
    <ConfirmDialog
      open={isOpen}
      onOpenChange={onCancel}
      title="Delete Intelligent-Tiering configuration?"
      description={
        <div className="wrap-anywhere grid gap-2">
          <p>
            Delete configuration <ExactName name={id} className="font-semibold text-ink" /> from bucket{' '}
            <ExactName name={bucketName} className="font-semibold text-ink" />?
          </p>
          <p>
            This stops automatic tier management for matching objects. It does not delete the objects, but the
            configuration cannot be restored automatically.
          </p>
        </div>
      }
      confirmLabel="Delete configuration"
      confirmAriaLabel={`Confirm deletion of Intelligent-Tiering configuration ${id}`}
      pendingLabel="Deleting…"
      overlayMessage="Deleting Intelligent-Tiering configuration…"
      isPending={isPending}
      onConfirm={onConfirm}
    />
  );
}
