/*
 * Checks a filled-in tag form and sends the change it stands for. A submit passes through the
 * read-only guard, then either the question before clearing or the search for faults and for an
 * empty change, and only then reaches `onSend`. The form itself belongs to the caller, while the
 * faults and the open question are kept here. The preview and the request use the same `change`,
 * so what is shown is what is sent.
 */
import { useState } from 'react';
import { flushSync } from 'react-dom';
import { pluralizeCount } from '../../../text/formatNumbers.ts';
import { Button, ConfirmDialog, DialogBody, FramedDialogFooter, useToast } from '../../../ui/index.ts';
import type { ToolDialogProps } from '../../../window/index.ts';
import { ReadOnlyReason, useReadOnlyProfileGuard } from '../../../workbench/index.ts';
import { BulkTagFields } from './BulkTagFields.tsx';
import { ChangeSet } from './ChangeSet.tsx';
import { changeOf, faultsOf, type TagChange, type TagForm, type TagFormFaults } from './tagChange.ts';
import { useBulkTagSample } from './useBulkTagSample.ts';

interface Props extends Pick<ToolDialogProps, 'isOpen' | 'bucketName' | 'items'> {
  form: TagForm;
  onForm: (form: TagForm) => void;
  onSend: (change: TagChange) => Promise<void>;
  isSending: boolean;
  onClose: () => void;
}

/** The body and the buttons of the dialog until something was changed. */
export function BulkTagForm({ isOpen, form, onForm, onSend, isSending, onClose, ...objects }: Props) {
  const { push } = useToast();
  const isReadOnly = useReadOnlyProfileGuard();
  // Found on submit only, so nobody is corrected while still typing.
  const [faults, setFaults] = useState<TagFormFaults>({});
  const [asksToClear, setAsksToClear] = useState(false);
  // A run makes the sample old: it is taken anew when somebody needs it again.
  const sample = useBulkTagSample(objects.bucketName, { enabled: isOpen && !isSending });
  // Derived anew on each render and never stored, so it cannot lag behind the form.
  const change = changeOf(form);
  const { mode } = change;
  const count = pluralizeCount(objects.items.length, 'object');

  const submit = (fields: HTMLElement) => {
    // Stops here whatever raised the submit event, before any question or request.
    if (isReadOnly) return;
    // Clearing uses none of the fields, so faults in the hidden rows must not hold it up. The run
    // starts from the confirmation instead.
    if (mode === 'clear') return setAsksToClear(true);
    const found = faultsOf(form);
    // Draws the faults at once: the search below goes by `aria-invalid`, which is not in the page
    // until React has rendered.
    flushSync(() => setFaults(found));
    // The faulty field may have been scrolled away.
    if (found.rows || found.typedKey)
      return fields.querySelector<HTMLElement>('[aria-invalid=true]')?.focus();
    // A form without faults can still amount to nothing, such as one with a single empty row.
    const lack = nothingToSend(change);
    if (lack) push({ variant: 'error', ...lack });
    else void onSend(change);
  };
  return (
    <form
      className="contents"
      onSubmit={(event) => {
        event.preventDefault();
        submit(event.currentTarget);
      }}
    >
      <DialogBody className="flex flex-col gap-5">
        {isReadOnly && <ReadOnlyReason what="tag editing" />}
        <BulkTagFields
          form={form}
          onChange={(changes) => {
            // Any edit drops all faults, as a fault such as a repeated key may be mended in
            // another row than the one marked. The next submit finds what is left.
            setFaults({});
            onForm({ ...form, ...changes });
          }}
          faults={faults}
          sample={sample.isSuccess ? sample.data : undefined}
          isFixed={isReadOnly || isSending}
        />
        <ChangeSet change={change} {...objects} />
      </DialogBody>
      <FramedDialogFooter>
        <Button variant="outline" disabled={isSending} onClick={onClose}>
          Cancel
        </Button>
        <Button
          type="submit"
          variant={mode === 'clear' ? 'destructive' : 'default'}
          disabled={isReadOnly}
          loading={isSending}
          loadingText="Updating tags…"
        >
          {{ set: 'Set', merge: 'Merge', clear: 'Clear' }[mode]} tags on {count}
        </Button>
      </FramedDialogFooter>
      <ConfirmDialog
        open={isOpen && asksToClear}
        onOpenChange={setAsksToClear}
        title="Clear all selected object tags?"
        description={`This removes every tag from ${pluralizeCount(objects.items.length, 'selected object')}. Tag-based lifecycle and access rules may stop matching.`}
        confirmLabel="Clear all tags"
        pendingLabel="Clearing tags…"
        isPending={isSending}
        onConfirm={async () => {
          // Waiting keeps the question open with its pending label during the run. `BulkTagDialog`
          // catches the errors of a run inside `onSend`, so the question also closes after a
          // declined review or a failure.
          await onSend(change);
          setAsksToClear(false);
        }}
      />
    </form>
  );
}

/**
 * Answers what to tell the user if the change has neither tags nor keys to remove, or undefined if
 * it can be sent. `submit` turns off to the question before this for "clear", so only the other
 * two modes need a message. An empty "set" would wipe all tags, hence its hint at "Clear".
 */
function nothingToSend({ mode, tags, removeKeys }: TagChange) {
  if (tags.length > 0 || removeKeys.length > 0) return undefined;
  return mode === 'set'
    ? { title: 'No tags', message: "Add at least one tag, or use 'Clear' to remove every tag." }
    : { title: 'Nothing to do', message: 'Add tags to merge in, or list keys to remove.' };
}
