/*
 * Lays out the dialog's form: the caller's introduction, then the fields and a submit button if
 * there is an action to offer. Edits leave through `onChange`, and submitting hands the current
 * order to `onRestore`. Without an action only the introduction and Cancel remain.
 */
import type { ReactNode } from 'react';
import { Button, DialogBody, FramedDialogFooter, InlineNotice } from '../../ui/index.ts';
import { ReadOnlyReason, useReadOnlyProfileGuard } from '../../workbench/index.ts';
import { RestoreFields } from './RestoreFields.tsx';
import { isComplete, type RestoreForm } from './restoreForm.ts';
import type { RestoreOrder } from './useRestore.ts';

interface Props {
  /**
   * Only passed on to the fields; the submit button and the request go by `order`.
   */
  form: RestoreForm;
  /** What the form means for the objects. */
  order: RestoreOrder;
  /** What the button says; nothing when there is nothing to restore. */
  action: string | undefined;
  onChange: (form: RestoreForm) => void;
  onRestore: (order: RestoreOrder) => void;
  /**
   * While true, the fields and Cancel are disabled and the submit button shows its loading text.
   */
  isPending: boolean;
  onClose: () => void;
  /** What there is to say before. */
  children: ReactNode;
}

/** The body and the buttons of the dialog before a restore. */
export function RestoreRequestForm(props: Props) {
  const { order, action, onRestore, isPending, onClose } = props;
  // Disables the fields and the submit button and shows the reason, but leaves Cancel usable.
  const isReadOnly = useReadOnlyProfileGuard();
  return (
    <form
      noValidate
      className="contents"
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and load a page, losing the
        // dialog.
        event.preventDefault();
        // Nothing is checked at this point. `noValidate` turns off the browser's own checks of the
        // days range, so `isComplete` on the submit button is what holds back an order without
        // valid days.
        onRestore(order);
      }}
    >
      <DialogBody className="flex flex-col gap-4">
        {props.children}
        {action && (
          <>
            {isReadOnly && <ReadOnlyReason what="restoring" />}
            <fieldset disabled={isPending || isReadOnly} className="contents">
              <RestoreFields form={props.form} order={order} onChange={props.onChange} />
            </fieldset>
            {order.items.length > 1 && (
              <InlineNotice title="Bulk restore behavior">
                Each restore is a separate AWS call (no batch ceremony, bounded to 8 in flight). Failures are
                reported per-key without aborting the rest of the batch.
              </InlineNotice>
            )}
          </>
        )}
      </DialogBody>
      <FramedDialogFooter>
        <Button variant="outline" disabled={isPending} onClick={onClose}>
          Cancel
        </Button>
        {action && (
          <Button
            type="submit"
            disabled={isReadOnly || !isComplete(order.choice)}
            loading={isPending}
            loadingText="Initiating…"
          >
            {action}
          </Button>
        )}
      </FramedDialogFooter>
    </form>
  );
}
