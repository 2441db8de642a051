import { useEffect, useRef, useState } from 'react';
import { RequestFailure } from '../../answerOf.ts';
import { ReadOnlyReason, useKeptEdits } from '../../bucket-settings/index.ts';
import { credentialsStore, useProviderCapabilities } from '../../connections/index.ts';
import { messageOf } from '../../messageOf.ts';
import { useSingleFlight } from '../../requests/index.ts';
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
  useToast,
} from '../../ui/index.ts';
import type { ToolDialogProps } from '../../window/index.ts';
import { useReadOnlyProfileGuard } from '../../workbench/index.ts';
import { refreshBucketList } from '../bucket-list/bucketListStore.ts';
import { type BucketForm, optionsOf, usualBucket, withoutBlocked } from './bucketForm.ts';
import { createBucketSchema } from './createBucketSchema.ts';
import { EncryptionSettings } from './EncryptionSettings.tsx';
import { focusCreateButton } from './focusCreateButton.ts';
import { PlaceFields } from './PlaceFields.tsx';
import { PublicAccessSettings } from './PublicAccessSettings.tsx';
import { StaticWebsiteSetupDialog } from './StaticWebsiteSetupDialog.tsx';
import { useCreateBucket } from './useCreateBucket.ts';
import { VersioningSettings } from './VersioningSettings.tsx';
import { WebsiteSettings } from './WebsiteSettings.tsx';

/** With these the server refuses the name, and not what else was asked for. */
const nameRefusals = ['InvalidBucketName', 'BucketAlreadyExists', 'BucketAlreadyOwnedByYou'];

type Props = Pick<ToolDialogProps, 'isOpen' | 'onOpenChange'>;

/** Makes a bucket. Mount it anew for each opening: what was typed is there again until there is a bucket. */
export function CreateBucketModal({ isOpen, onOpenChange }: Props) {
  const { push } = useToast();
  const { isCompatible, gate } = useProviderCapabilities();
  const isReadOnly = useReadOnlyProfileGuard();
  const createBucket = useCreateBucket();
  const [edits, setEdits] = useKeptEdits<Partial<BucketForm>>('create-bucket');
  const [isChecked, setChecked] = useState(false);
  /** Why the server does not take a name. */
  const [refusal, setRefusal] = useState({ bucketName: '', reason: '' });
  const [problem, setProblem] = useState('');
  const [website, setWebsite] = useState({ isOpen: false, bucketName: '', websiteUrl: '' });
  const nameField = useRef<HTMLInputElement>(null);

  const form = withoutBlocked(
    { ...usualBucket(isCompatible), ...edits },
    (capability) => gate(capability).state === 'blocked',
  );
  const { bucketName } = form;
  const fault = createBucketSchema.safeParse(form).error?.issues[0]?.message;
  const change = (changes: Partial<BucketForm>) => setEdits({ ...edits, ...changes });

  const { run: create, isPending } = useSingleFlight(async () => {
    setChecked(true);
    setProblem('');
    if (fault || isReadOnly) return;
    const region = isCompatible ? credentialsStore.getState().region : form.region;
    try {
      const { websiteUrl } = await createBucket({ bucketName, region, s3Options: optionsOf(form) });
      if (websiteUrl) setWebsite({ isOpen: true, bucketName, websiteUrl });
      if (form.staticWebsiteHostingEnabled)
        push({
          variant: 'success',
          title: 'Bucket Created with Static Website Hosting',
          message: `Bucket "${bucketName}" created successfully. ${
            websiteUrl
              ? `Website URL: ${websiteUrl}`
              : 'Only the provider of this storage knows where its website is.'
          }`,
        });
      setEdits(undefined);
      void refreshBucketList().then((reason) => {
        if (!reason) return;
        const message = `Bucket created, but the list refresh failed: ${reason}`;
        push({ variant: 'error', title: 'List Refresh Error', message });
      });
      onOpenChange(false);
    } catch (error) {
      const message = messageOf(error, 'An unexpected network error occurred.');
      const refused = error instanceof RequestFailure ? error : undefined;
      if (Object(refused?.reply).bucketCreated) {
        const title = 'Bucket Created — Configuration Incomplete';
        push({ variant: 'error', title, message, duration: 30_000 });
        void refreshBucketList();
        onOpenChange(false);
        return;
      }
      push({
        variant: 'error',
        title: refused ? 'Bucket Creation Failed' : 'Bucket Creation Error',
        message,
      });
      if (nameRefusals.includes(refused?.code ?? '')) setRefusal({ bucketName, reason: message });
      else setProblem(message);
    }
  });

  // The name stands there still when there is no bucket of it.
  useEffect(() => {
    if (!isPending) nameField.current?.focus();
  }, [isPending]);

  const settings = { form, onChange: change };
  return (
    <>
      <Dialog open={isOpen} onOpenChange={(next) => !isPending && onOpenChange(next)}>
        <FramedDialogContent hideClose={isPending} onCloseAutoFocus={focusCreateButton}>
          <FramedDialogHeader>
            <DialogTitle>Create New S3 Bucket</DialogTitle>
            <DialogDescription>Choose the bucket location and default protection settings.</DialogDescription>
          </FramedDialogHeader>
          <form
            noValidate
            className="contents"
            onSubmit={(event) => {
              event.preventDefault();
              void create();
            }}
          >
            <DialogBody className="flex flex-col gap-4">
              {isReadOnly && <ReadOnlyReason what="creating buckets" />}
              <fieldset disabled={isPending || isReadOnly} className="contents">
                <PlaceFields
                  {...settings}
                  nameField={nameField}
                  fault={
                    (isChecked && fault) || (refusal.bucketName === bucketName && refusal.reason) || undefined
                  }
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
      <StaticWebsiteSetupDialog {...website} onClose={() => setWebsite({ ...website, isOpen: false })} />
    </>
  );
}
