import type { RestoreState } from '@corvane/bridge/bucket-settings/archive.ts';
import { useState } from 'react';
import { pluralizeCount } from '../../text/formatNumbers.ts';
import { ExactName } from '../../ui/index.ts';
import type { ToolDialogProps } from '../../window/index.ts';
import { BulkDialog } from '../bulk/BulkDialog.tsx';
import { RestoreRequestForm } from './RestoreRequestForm.tsx';
import { RestoreResultSummary } from './RestoreResultSummary.tsx';
import { RestoreStatusBanner } from './RestoreStatusBanner.tsx';
import { readForm, shortensCopy, untouchedForm } from './restoreForm.ts';
import { useGlacierRestoreStatus } from './useGlacierRestoreStatus.ts';
import { useRestoring } from './useRestoring.ts';

type Props = Pick<
  ToolDialogProps,
  'isOpen' | 'onOpenChange' | 'bucketName' | 'items' | 'hiddenCount' | 'openTool'
>;

/** Has archived objects made readable; of a single one, it shows first how that stands. Mount it anew for each opening. */
export function GlacierRestoreDialog(props: Props) {
  const { isOpen, onOpenChange, bucketName, items, hiddenCount } = props;
  /** Without those that an earlier run has dealt with. */
  const [objects, setObjects] = useState(items);
  const [form, setForm] = useState(untouchedForm);
  const close = () => onOpenChange(false);
  const { restore, isPending, done, ended, forgetRun } = useRestoring(props, close);

  const first = objects[0]!;
  const isSingle = objects.length === 1;
  const status = useGlacierRestoreStatus({ bucketName, key: first.key }, { enabled: isOpen && isSingle });
  // What was read before the dialog opened may be over.
  const isKnown = status.isFetchedAfterMount;
  const found = isSingle && isKnown && status.isSuccess ? status.data : undefined;
  // The object may be in another class than when it was listed.
  const toRestore = found ? [{ ...first, storageClass: found.storageClass }] : objects;
  const choice = readForm(form, toRestore);
  const isShorter = shortensCopy(choice, found?.restore);
  const action = isSingle
    ? found && actionFor(found.restore, isShorter)
    : `Restore ${pluralizeCount(objects.length, 'object')}`;
  const isDone = ended ? ended.outcome.failed.length === 0 : isKnown && !action;

  const tryAgain = (keys: ReadonlySet<string>) => {
    setObjects(objects.filter(({ key }) => keys.has(key)));
    // They may have failed as they are of the other archive type.
    setForm({ tier: form.tier, days: form.days });
    forgetRun();
  };
  return (
    <BulkDialog
      isOpen={isOpen}
      onOpenChange={onOpenChange}
      title="Restore from Glacier"
      description={
        isSingle ? (
          <>
            Restore status for <ExactName name={first.key} />.
          </>
        ) : (
          `Initiate restore for ${pluralizeCount(objects.length, 'object')}.`
        )
      }
      hiddenCount={hiddenCount}
      isPending={isPending}
      progress={done === undefined ? undefined : { done, total: objects.length }}
      isKept={ended !== undefined}
      isDone={isDone}
      onOpenAutoFocus={(event) => {
        if (!isSingle) return;
        // There is no field yet, and the keyboard would begin at "Cancel".
        event.preventDefault();
        (event.target as HTMLElement).focus();
      }}
    >
      {ended ? (
        <RestoreResultSummary run={ended} onTryAgain={tryAgain} onClose={close} />
      ) : (
        <RestoreRequestForm
          form={form}
          order={{ bucketName, items: toRestore, choice, isShorter }}
          action={action}
          onChange={setForm}
          onRestore={restore}
          isPending={isPending}
          onClose={close}
        >
          {isSingle && <RestoreStatusBanner status={status} />}
        </RestoreRequestForm>
      )}
    </BulkDialog>
  );
}

/** What can be asked of S3 for an object that stands so with the archive, if anything. */
function actionFor({ state }: RestoreState, isShorter: boolean): string | undefined {
  if (state === 'not-restored') return 'Restore';
  if (state !== 'restored') return undefined;
  return isShorter ? 'Shorten restored copy' : 'Extend restored copy';
}
