/*
 * Holds the form for a new transfer and takes it through its two steps: preflight, then start.
 * Each render derives a request from the form, the chosen keys and the saved accounts; the
 * preflight hook checks that request and hands back what passed, and just that can be started.
 * Once the job exists, the object list is told what to look for, a toast appears and the dialog is
 * told to change tabs. Fields that make no sense for the chosen operation or strategy are left
 * out, though their values stay in the form.
 */
import { useState } from 'react';
import { useStore } from 'zustand';
import { AddSavedProfileMenu, savedAccountsStore } from '../../connections/index.ts';
import { pluralizeCount } from '../../text/formatNumbers.ts';
import { ChoiceField, OptionCard, Section, TextField, useToast } from '../../ui/index.ts';
import { HiddenItems } from '../../window/index.ts';
import { BucketProblems } from '../BucketProblems.tsx';
import { CheckedForm } from '../CheckedForm.tsx';
import { PlaceFields } from '../PlaceFields.tsx';
import { likelySourceAccount, prefixHint } from '../place.ts';
import { CopyBehavior } from './CopyBehavior.tsx';
import { ManagedFields } from './ManagedFields.tsx';
import { PreflightReport } from './PreflightReport.tsx';
import { seekMoved } from './seekMoved.ts';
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
  /**
   * Must stay the same while the form is mounted: the form is filled from it once, but the keys
   * and the hint are read from it on each render.
   */
  presets: TransferPresets;
  /** How many selected objects are left out, as the filter hides them. */
  hiddenCount: number | undefined;
  /**
   * Called after the job has been created, not when the start button is pressed; a failed start
   * leaves the user on the form.
   */
  onQueued: () => void;
}

/**
 * The property names are the operation values that go into the request, so they must match its
 * type; the texts are just labels.
 */
const operations = {
  copy: 'Copy objects',
  move: 'Move after verification',
  'migrate-bucket': 'Migrate bucket',
};
/**
 * What happens to an object whose name is already taken at the destination. With keep-both the
 * final name is not known beforehand, so a moved object is not looked up in the list afterwards.
 */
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
  // Subscribed to, so that a profile saved while the form is open can be used for the request at
  // once.
  const accounts = useStore(savedAccountsStore, (state) => state.accounts);
  // Worked out on the first render and kept, as it serves twice: as the form's first value and as
  // the baseline it is compared with. The likely account is thus not guessed again while the user
  // types.
  const [initial] = useState(() => emptyForm(presets, likelySourceAccount()));
  const [form, setForm] = useState(initial);
  // Merges into the latest form instead of the one of this render, so two changes in a row do not
  // undo each other. The result is a new object each time, so the form counts as changed even when
  // a value is typed back to what it was.
  const change = (changes: Partial<TransferForm>) => setForm((current) => ({ ...current, ...changes }));
  // Undefined while an account or a bucket is missing; the check then gets nothing to run and
  // cannot be started.
  const request = requestOf(form, keys, accounts);
  const { result, error, isChecking, passed, run, cancel } = usePreflight(request);
  const start = useStartTransfer();
  // Takes the checked transfer as an argument instead of reading the form, so what is started is
  // what the preflight passed. If the start fails, the await throws and none of the steps below
  // happen: no toast and no change of tab. The failure texts given to the form below are for that
  // case.
  const startChecked = async (checked: CheckedTransfer) => {
    const { job } = await start(checked);
    // Needs the job's id, so it can come no earlier than this. It goes before the change of tab so
    // that little of the job's progress is missed.
    seekMoved(checked, job.id);
    push({
      variant: 'success',
      title: 'Transfer queued',
      message: 'The job is visible in Transfer Center and can run while you keep browsing.',
    });
    onQueued();
  };

  const { source, destination, operation } = form;
  // A migration concerns whole buckets: both prefix fields and the note on hidden items go, and
  // the bucket options appear.
  const isMigration = operation === 'migrate-bucket';
  // The placeholder for the object key prefers the first key the preflight found. Before that, it
  // joins the destination prefix and the last part of the chosen key: "archive/" and "old/a.txt"
  // give "archive/a.txt". A key without a slash is used whole, since lastIndexOf gives -1 and the
  // slice starts at 0. Reading keys[0] is sound there because the field is shown for exactly one
  // key.
  return (
    <CheckedForm
      isChanged={form !== initial}
      check={{
        label: 'Run preflight',
        pendingLabel: 'Checking…',
        isPending: isChecking,
        run: request && run,
        cancel,
      }}
      accept={{
        label: 'Review cost and start',
        pendingLabel: 'Starting…',
        run: passed && (() => startChecked(passed)),
        failure: {
          title: 'Transfer not started',
          message: 'The transfer request could not be completed.',
        },
      }}
      news={error || result}
      outcome={
        <Section title="Permission and route preflight">
          <p className="mb-2 text-muted text-xs">
            Checks both identities, bucket access, sample reads, and whether direct server-side copy is
            possible. The check stops after 30 seconds.
          </p>
          <PreflightReport accountId={destination.accountId} result={result} error={error} />
        </Section>
      }
    >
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
          prefixField={
            isMigration
              ? undefined
              : { placeholder: 'folder/', hint: hintOf(presets), disabled: keys.length > 0 }
          }
          value={source}
          initial={initial.source}
          onChange={(source) => change({ source })}
        />
        <PlaceFields
          title="Destination"
          name="Destination"
          bucketPlaceholder="destination-bucket"
          bucketLabel={isMigration ? 'Bucket (created if absent)' : 'Bucket'}
          prefixField={isMigration ? undefined : { label: 'Destination prefix', placeholder: 'archive/' }}
          value={destination}
          initial={initial.destination}
          onChange={(destination) => change({ destination })}
          info={
            <AddSavedProfileMenu
              // The profile may come late, after further changes.
              onProfileAdded={(accountId) =>
                setForm((current) => ({ ...current, destination: { ...current.destination, accountId } }))
              }
            />
          }
        >
          {takesObjectKey(form, keys) && (
            <TextField
              label="Destination object key (optional)"
              aria-label="Destination object key"
              placeholder={
                result?.firstKey ?? destination.prefix + keys[0]!.slice(keys[0]!.lastIndexOf('/') + 1)
              }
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
    </CheckedForm>
  );
}

/**
 * Chosen keys come first, as they decide what is sent and the prefix field is disabled beside
 * them. Without keys, an empty prefix means the user is at the top of the bucket, where the hint
 * points to the migration instead.
 */
function hintOf({ keys, prefix }: TransferPresets): string {
  if (keys.length > 0) return pluralizeCount(keys.length, 'selected object');
  return prefix ? prefixHint : 'To send the whole bucket, choose “Migrate bucket”.';
}
