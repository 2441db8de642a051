/*
 * Runs one tag change over many objects and shows either the form for it or the result.
 * `BulkTagForm` hands a change to `send`, which passes it to `changeTags` with the keys of the
 * current objects. The outcome then replaces the form, and trying again narrows the objects to the
 * chosen failures and brings the form back as it was. Each end is also told to `useBackgroundEnd`,
 * so that a later mount can start from the kept outcome and form.
 */
import type { BulkOutcome } from '@corvane/bridge/bucket-settings/bulk.ts';
import { useState } from 'react';
import { messageOf } from '../../../answers/messageOf.ts';
import { ProviderGated } from '../../../connections/index.ts';
import { ReviewDeclined, useSingleFlight } from '../../../requests/index.ts';
import { pluralizeCount } from '../../../text/formatNumbers.ts';
import { type ToastRequest, useToast } from '../../../ui/index.ts';
import type { ToolDialogProps } from '../../../window/index.ts';
import { BulkDialog } from '../../bulk/BulkDialog.tsx';
import { BulkOutcomeView } from '../../bulk/BulkOutcomeView.tsx';
import { describeFailures } from '../../bulk/describeFailures.ts';
import { useBackgroundEnd } from '../../bulk/useBackgroundEnd.ts';
import { BulkTagForm } from './BulkTagForm.tsx';
import { emptyTagForm, type TagChange, type TagForm } from './tagChange.ts';
import { useBulkTagging } from './useBulkTagging.ts';

type Props = Pick<
  ToolDialogProps,
  'isOpen' | 'onOpenChange' | 'bucketName' | 'items' | 'hiddenCount' | 'openTool'
>;

/** Changes the tags of many objects at once. Mount it anew for each opening. */
export function BulkTagDialog(props: Props) {
  const { isOpen, onOpenChange, bucketName, items, hiddenCount } = props;
  const { push } = useToast();
  const { done, changeTags } = useBulkTagging();
  // `kept` holds what an earlier run left for this opening, if anything. It is only used as the
  // starting value of the states below.
  const { kept, tellEnd } = useBackgroundEnd<{ outcome: BulkOutcome; form: TagForm }>('selection-tag', props);
  // The dialog counts as filled in once this is no longer the very object `emptyTagForm`. Every
  // edit makes a new object, so a form that was emptied by hand still counts.
  const [form, setForm] = useState(kept?.form ?? emptyTagForm);
  /** The objects that the next run is for. */
  const [objects, setObjects] = useState(items);
  // While this is undefined the form is shown; once set, the result is.
  const [outcome, setOutcome] = useState(kept?.outcome);

  const { run: send, isPending } = useSingleFlight(async (change: TagChange) => {
    try {
      const ended = await changeTags({ bucketName, keys: objects.map(({ key }) => key) }, change);
      setOutcome(ended);
      // Failures name only keys, so they are matched back to the objects: with 3 objects and
      // "a+b.txt" failed, `left` is that one object. After a full success it is empty.
      const failed = new Set(ended.failed.map(({ key }) => key));
      const left = objects.filter(({ key }) => failed.has(key));
      // The form goes along with the outcome, so that a retry after reopening needs no typing.
      tellEnd(describe(ended), left, { outcome: ended, form });
    } catch (error) {
      // Declining the review is the user's own choice and is told plainly, not as an error. In
      // both cases no outcome is set, so the form stays with all that was filled in.
      if (error instanceof ReviewDeclined) push({ title: 'Nothing was changed', message: error.message });
      else tellEnd({ variant: 'error', title: 'Tagging failed', message: messageOf(error, '') });
    }
  });
  // The next run, the title and the progress total all count `objects`, so narrowing it here is
  // enough. Clearing the outcome shows the form again.
  const tryAgain = (keys: ReadonlySet<string>) => {
    setObjects(objects.filter(({ key }) => keys.has(key)));
    setOutcome(undefined);
  };
  const close = () => onOpenChange(false);
  return (
    <BulkDialog
      isOpen={isOpen}
      onOpenChange={onOpenChange}
      title={`Bulk tag ${pluralizeCount(objects.length, 'object')}`}
      description="Apply tags across the selected objects. AWS allows up to 10 tags per object — the merge mode preserves existing tags whose keys you don't list."
      hiddenCount={hiddenCount}
      isPending={isPending}
      progress={done === undefined ? undefined : { done, total: objects.length }}
      isKept={form !== emptyTagForm}
      isDone={outcome?.success ?? false}
    >
      {outcome ? (
        <BulkOutcomeView
          counts={[
            { label: 'Updated', count: outcome.successCount, tone: 'success' },
            { label: 'Failed', count: outcome.failed.length, tone: 'danger' },
          ]}
          failed={outcome.failed}
          onTryAgain={tryAgain}
          onClose={close}
        />
      ) : (
        <BulkTagForm
          isOpen={isOpen}
          bucketName={bucketName}
          items={objects}
          form={form}
          onForm={setForm}
          onSend={send}
          isSending={isPending}
          onClose={close}
        />
      )}
    </BulkDialog>
  );
}

/**
 * A single failure is enough for the failure message. Otherwise 3 successes give "3 objects
 * updated."
 */
function describe({ successCount, failed }: BulkOutcome): ToastRequest {
  if (failed.length > 0) return describeFailures(successCount, failed.length, 'Tagging failed');
  const message = `${pluralizeCount(successCount, 'object')} updated.`;
  return { variant: 'success', title: 'Tagging complete', message };
}

/** The dialog, or why the connection's provider has no tags. */
export const GatedBulkTagDialog = ProviderGated(BulkTagDialog, {
  capability: 'tagging',
  feature: 'Object tagging',
});
