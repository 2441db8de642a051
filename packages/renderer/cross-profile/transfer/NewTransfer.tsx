import { useState } from 'react';
import { useStore } from 'zustand';
import { AddSavedProfileMenu, savedAccountsStore } from '../../connections/index.ts';
import { pluralizeCount } from '../../formatNumbers.ts';
import { messageOf } from '../../messageOf.ts';
import { ReviewDeclined, useSingleFlight } from '../../requests/index.ts';
import {
  Alert,
  Button,
  ChoiceField,
  DialogBody,
  FramedDialogFooter,
  Section,
  TextField,
  useToast,
} from '../../ui/index.ts';
import { HiddenItems } from '../../window/index.ts';
import { BucketProblems } from '../BucketProblems.tsx';
import { NewsArea } from '../NewsArea.tsx';
import { OptionCard } from '../OptionCard.tsx';
import { PlaceFields } from '../PlaceFields.tsx';
import { likelySourceAccount, prefixHint, typedPrefix } from '../place.ts';
import { CopyBehavior } from './CopyBehavior.tsx';
import { ManagedFields } from './ManagedFields.tsx';
import { PreflightReport } from './PreflightReport.tsx';
import {
  emptyForm,
  requestOf,
  type TransferForm,
  type TransferPresets,
  takesObjectKey,
} from './transferForm.ts';
import { usePreflight } from './usePreflight.ts';
import { type CheckedTransfer, useStartTransfer } from './useStartTransfer.ts';

interface Props {
  presets: TransferPresets;
  /** How many selected objects are left out, as the filter hides them. */
  hiddenCount: number | undefined;
  onQueued: () => void;
}

const operations = {
  copy: 'Copy objects',
  move: 'Move after verification',
  'migrate-bucket': 'Migrate bucket',
};
const conflicts = {
  skip: 'Skip existing',
  overwrite: 'Overwrite',
  'keep-both': 'Keep both',
  newer: 'Copy if source is newer',
};

/** Asks what goes where, has it checked, and starts it. */
export function NewTransfer({ presets, hiddenCount, onQueued }: Props) {
  const { push } = useToast();
  const { keys } = presets;
  const accounts = useStore(savedAccountsStore, (state) => state.accounts);
  const [initial] = useState(() => emptyForm(presets, likelySourceAccount()));
  const [form, setForm] = useState(initial);
  const change = (changes: Partial<TransferForm>) => setForm((current) => ({ ...current, ...changes }));
  const request = requestOf(form, keys, accounts);
  const { result, error, isChecking, passed, run: check, cancel } = usePreflight(request);
  const start = useStartTransfer();
  /** Why the last start was refused. */
  const [refusal, setRefusal] = useState('');

  const { run: startTransfer, isPending: isStarting } = useSingleFlight(async (checked: CheckedTransfer) => {
    setRefusal('');
    try {
      await start(checked);
    } catch (error) {
      if (!(error instanceof ReviewDeclined))
        setRefusal(messageOf(error, 'The transfer request could not be completed.'));
      return;
    }
    push({
      variant: 'success',
      title: 'Transfer queued',
      message: 'The job is visible in Transfer Center and can run while you keep browsing.',
    });
    onQueued();
  });
  const runPreflight = () => {
    setRefusal('');
    check();
  };

  const { source, destination, operation } = form;
  const isMigration = operation === 'migrate-bucket';
  const canCheck = request !== undefined && !isChecking && !isStarting;
  return (
    <form
      className="flex min-h-0 flex-1 flex-col"
      data-unsaved={form !== initial || undefined}
      onSubmit={(event) => {
        event.preventDefault();
        // The dialog for a new profile has a form of its own.
        if (event.target !== event.currentTarget) return;
        if (passed) void startTransfer(passed);
        else if (canCheck) runPreflight();
      }}
    >
      <DialogBody className="flex flex-col gap-4 pt-2">
        <div className="grid gap-4 sm:grid-cols-2">
          <ChoiceField
            label="Operation"
            name="Transfer operation"
            choices={operations}
            value={operation}
            onChange={(operation) => change({ operation })}
          />
          <ChoiceField
            label="Existing destination"
            name="Conflict policy"
            choices={conflicts}
            value={form.conflictPolicy}
            onChange={(conflictPolicy) => change({ conflictPolicy })}
          />
          <PlaceFields
            title="Source"
            name="Source"
            bucketPlaceholder="source-bucket"
            value={source}
            onChange={(changes) => change({ source: { ...source, ...changes } })}
          >
            {!isMigration && (
              <TextField
                label="Prefix"
                aria-label="Source prefix"
                placeholder="folder/"
                value={source.prefix}
                disabled={keys.length > 0}
                hint={hintOf(presets)}
                onChange={(prefix) =>
                  change({ source: { ...source, prefix: typedPrefix(prefix, presets.prefix) } })
                }
              />
            )}
          </PlaceFields>
          <PlaceFields
            title="Destination"
            name="Destination"
            bucketPlaceholder="destination-bucket"
            value={destination}
            onChange={(changes) => change({ destination: { ...destination, ...changes } })}
            bucketLabel={isMigration ? 'Bucket (created if absent)' : 'Bucket'}
            info={
              <AddSavedProfileMenu
                onProfileAdded={(accountId) =>
                  setForm((current) => ({
                    ...current,
                    destination: { ...current.destination, accountId },
                  }))
                }
              />
            }
          >
            {!isMigration && (
              <TextField
                label="Destination prefix"
                placeholder="archive/"
                hint={prefixHint}
                value={destination.prefix}
                onChange={(prefix) =>
                  change({ destination: { ...destination, prefix: typedPrefix(prefix) } })
                }
              />
            )}
            {takesObjectKey(form, keys) && (
              <TextField
                label="Destination object key (optional)"
                aria-label="Destination object key"
                placeholder={destination.prefix + keys[0]!.slice(keys[0]!.lastIndexOf('/') + 1)}
                hint="Full key including folders, for example copy/readme-copy.txt. When set, this replaces the destination prefix."
                value={form.objectKey}
                onChange={(objectKey) => change({ objectKey })}
              />
            )}
          </PlaceFields>
        </div>
        <BucketProblems accountIds={[source.accountId, destination.accountId]} />
        {!isMigration && <HiddenItems count={hiddenCount} />}
        {isMigration && (
          <div className="grid gap-2">
            <OptionCard
              label="Migrate safe bucket settings"
              detail="Versioning, encryption, lifecycle, CORS, tags, website, ownership, and public-access block."
              checked={form.migratesSettings}
              onChange={(migratesSettings) => change({ migratesSettings })}
            />
            <OptionCard
              label="Delete source bucket when verified empty"
              detail="Available only after every version succeeds; policies and external integrations are never copied blindly."
              checked={form.deletesSourceBucket}
              onChange={(deletesSourceBucket) => change({ deletesSourceBucket })}
            />
          </div>
        )}
        <CopyBehavior form={form} onChange={change} />
        {form.strategy === 'managed' && (
          <ManagedFields value={form.managed} onChange={(managed) => change({ managed })} />
        )}
        <NewsArea news={refusal || error || result}>
          <Section title="Permission and route preflight">
            <p className="mb-2 text-muted text-xs">
              Checks both identities, bucket access, sample reads, and whether direct server-side copy is
              possible. The check stops after 30 seconds.
            </p>
            <PreflightReport result={result} error={error} />
            {refusal && (
              <Alert variant="destructive" title="Transfer not started" className="mt-2">
                {refusal}
              </Alert>
            )}
          </Section>
        </NewsArea>
      </DialogBody>
      <FramedDialogFooter>
        {isChecking && (
          <Button variant="ghost" onClick={cancel}>
            Cancel
          </Button>
        )}
        <Button
          variant={passed ? 'outline' : 'default'}
          disabled={!canCheck}
          loading={isChecking}
          loadingText="Checking…"
          // Enter does what comes next.
          type={passed ? 'button' : 'submit'}
          onClick={passed && runPreflight}
        >
          Run preflight
        </Button>
        <Button
          type={passed ? 'submit' : 'button'}
          variant={passed ? 'default' : 'outline'}
          disabled={!passed}
          loading={isStarting}
          loadingText="Starting…"
        >
          Review cost and start
        </Button>
      </FramedDialogFooter>
    </form>
  );
}

function hintOf({ keys, prefix }: TransferPresets): string {
  if (keys.length > 0) return pluralizeCount(keys.length, 'selected object');
  return prefix ? prefixHint : 'To send the whole bucket, choose “Migrate bucket”.';
}
