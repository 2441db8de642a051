import type { RestoreState } from '@corvane/bridge/bucket-settings/archive.ts';
import type { ReactNode } from 'react';
import { pluralizeCount } from '../../formatNumbers.ts';
import { Button, DialogBody, FramedDialogFooter, InlineNotice } from '../../ui/index.ts';
import { HiddenItems } from '../../window/index.ts';
import { useReadOnlyProfileGuard } from '../../workbench/index.ts';
import { ReadOnlyNotice } from '../ReadOnlyNotice.tsx';
import { RestoreFields } from './RestoreFields.tsx';
import { isComplete, type RestoreForm } from './restoreForm.ts';
import type { RestoreOrder } from './useRestore.ts';

interface Props {
  form: RestoreForm;
  /** What the form means for the objects. */
  order: RestoreOrder;
  hiddenCount: number | undefined;
  /** How a single object stands with the archive. */
  state: RestoreState['state'] | undefined;
  /** There is something to restore. */
  canRestore: boolean;
  onChange: (form: RestoreForm) => void;
  onRestore: (order: RestoreOrder) => void;
  isPending: boolean;
  onClose: () => void;
  /** What there is to say before. */
  children: ReactNode;
}

/** The body and the buttons of the dialog before a restore. */
export function RestoreRequestForm(props: Props) {
  const { order, hiddenCount, canRestore, onRestore, isPending, onClose } = props;
  const isReadOnly = useReadOnlyProfileGuard();
  const isMany = order.items.length > 1;
  return (
    <form
      noValidate
      className="contents"
      onSubmit={(event) => {
        event.preventDefault();
        onRestore(order);
      }}
    >
      <DialogBody className="flex flex-col gap-4">
        {props.children}
        {canRestore && (
          <>
            {isReadOnly && <ReadOnlyNotice what="restoring" />}
            <fieldset disabled={isPending || isReadOnly} className="contents">
              <RestoreFields form={props.form} order={order} onChange={props.onChange} />
            </fieldset>
            {isMany && (
              <InlineNotice title="Bulk restore behavior">
                Each restore is a separate AWS call (no batch ceremony, bounded to 8 in flight). Failures are
                reported per-key without aborting the rest of the batch.
              </InlineNotice>
            )}
            <HiddenItems count={hiddenCount} />
          </>
        )}
      </DialogBody>
      <FramedDialogFooter>
        <Button variant="outline" disabled={isPending} onClick={onClose}>
          Cancel
        </Button>
        {canRestore && (
          <Button
            type="submit"
            disabled={isReadOnly || !isComplete(order.choice)}
            loading={isPending}
            loadingText="Initiating…"
          >
            {isMany
              ? `Restore ${pluralizeCount(order.items.length, 'object')}`
              : props.state === 'restored'
                ? 'Extend restored copy'
                : 'Restore'}
          </Button>
        )}
      </FramedDialogFooter>
    </form>
  );
}
