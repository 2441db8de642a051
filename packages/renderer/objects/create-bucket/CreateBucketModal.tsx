/*
 * Collects what a new bucket should be and submits it, holding the form state that the setting
 * sections share. Only the user's changes are stored; each render lays them over the defaults,
 * strips what the connection's provider blocks, and validates the result. The sections get that
 * form with one onChange, so every edit comes back here before it shows. Submitting hands the form
 * to useBucketCreation, whose state then locks the dialog, reports problems and feeds the website
 * dialog.
 */
import { type FormEvent, useEffect, useRef, useState } from 'react';
import { useProviderCapabilities } from '../../connections/index.ts';
import { useKeptEdits } from '../../hooks/useKeptEdits.ts';
import {
  Button,
  Dialog,
  DialogBody,
  DialogDescription,
  DialogTitle,
  FramedDialogContent,
  FramedDialogFooter,
  FramedDialogHeader,
  InlineNotice,
} from '../../ui/index.ts';
import type { ToolDialogProps } from '../../window/index.ts';
import { ReadOnlyReason, useReadOnlyProfileGuard } from '../../workbench/index.ts';
import { type BucketForm, usualBucket, withoutBlocked } from './bucketForm.ts';
import { createBucketSchema } from './createBucketSchema.ts';
import { focusCreateButton } from './createButton.ts';
import { EncryptionSettings } from './EncryptionSettings.tsx';
import { PlaceFields } from './PlaceFields.tsx';
import { PublicAccessSettings } from './PublicAccessSettings.tsx';
import { StaticWebsiteSetupDialog } from './StaticWebsiteSetupDialog.tsx';
import { useBucketCreation } from './useBucketCreation.ts';
import { VersioningSettings } from './VersioningSettings.tsx';
import { WebsiteSettings } from './WebsiteSettings.tsx';

type Props = Pick<ToolDialogProps, 'isOpen' | 'onOpenChange'>;

/** Makes a bucket. Mount it anew for each opening: what was typed is there again until there is a bucket. */
export function CreateBucketModal({ isOpen, onOpenChange }: Props) {
  const { isCompatible, gate } = useProviderCapabilities();
  const isReadOnly = useReadOnlyProfileGuard();
  const [edits, setEdits] = useKeptEdits<Partial<BucketForm>>('create-bucket');
  // Holds the name's fault back until the first submit. It is never reset here, so from then on
  // the message follows the typing.
  const [isChecked, setChecked] = useState(false);
  const nameField = useRef<HTMLInputElement>(null);
  // onMade drops the kept edits, so they are cleared once a bucket exists, while a failed attempt
  // leaves them for another try.
  const { create, isPending, problem, refusalOf, website } = useBucketCreation({
    onMade: () => setEdits(undefined),
    onClose: () => onOpenChange(false),
  });

  // The order matters: edits override the defaults, then blocked capabilities override both. The
  // edits themselves stay untouched, so with { bucketName: 'a' } kept, everything else still
  // follows the current connection's defaults.
  const form = withoutBlocked(
    { ...usualBucket(isCompatible), ...edits },
    (capability) => gate(capability).state === 'blocked',
  );
  const fault = createBucketSchema.safeParse(form).error?.issues[0]?.message;
  const submit = (event: FormEvent) => {
    event.preventDefault();
    setChecked(true);
    // The promise is dropped on purpose: the outcome arrives through isPending, problem and
    // refusalOf.
    if (fault) nameField.current?.focus();
    else void create(form);
  };

  // The name stands there still when there is no bucket of it.
  useEffect(() => {
    // Runs on mount and again when a creation ends. The fieldset is disabled while pending, and a
    // disabled input cannot take focus, so this has to wait for the render that enables it.
    if (!isPending) nameField.current?.focus();
  }, [isPending]);

  const settings = {
    form,
    // Merges into the edits of this render, so values that belong together must come in one call.
    onChange: (changes: Partial<BucketForm>) => setEdits({ ...edits, ...changes }),
  };
  return (
    <>
      <Dialog open={isOpen} onOpenChange={(next) => !isPending && onOpenChange(next)}>
        <FramedDialogContent hideClose={isPending} onCloseAutoFocus={focusCreateButton}>
          <FramedDialogHeader>
            <DialogTitle>Create New S3 Bucket</DialogTitle>
            <DialogDescription>Choose the bucket location and default protection settings.</DialogDescription>
          </FramedDialogHeader>
          <form noValidate className="contents" onSubmit={submit}>
            <DialogBody className="flex flex-col gap-4">
              {isReadOnly && <ReadOnlyReason what="creating buckets" />}
              <fieldset disabled={isPending || isReadOnly} className="contents">
                <PlaceFields
                  {...settings}
                  nameField={nameField}
                  fault={(isChecked && fault) || refusalOf(form.bucketName) || undefined}
                />
                <div className="divide-y divide-line rounded-md border border-line">
                  <VersioningSettings {...settings} />
                  <PublicAccessSettings {...settings} />
                  <EncryptionSettings {...settings} />
                  <WebsiteSettings {...settings} />
                </div>
              </fieldset>
            </DialogBody>
            {problem && (
              <div className="max-h-28 shrink-0 overflow-y-auto border-line border-t px-5 pt-3">
                <InlineNotice variant="danger">{problem}</InlineNotice>
              </div>
            )}
            <FramedDialogFooter className={problem ? 'border-t-0' : ''}>
              <Button variant="outline" disabled={isPending} onClick={() => onOpenChange(false)}>
                Cancel
              </Button>
              <Button type="submit" disabled={isReadOnly} loading={isPending} loadingText="Creating...">
                Create Bucket
              </Button>
            </FramedDialogFooter>
          </form>
        </FramedDialogContent>
      </Dialog>
      <StaticWebsiteSetupDialog {...website} />
    </>
  );
}
