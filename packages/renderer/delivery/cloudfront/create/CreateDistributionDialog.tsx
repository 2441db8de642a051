/*
 * Collects the settings of a new distribution in a dialog and passes them to
 * `useCreateDistribution`. All entries live in one `DistributionForm` object in the dialog
 * component; `Fields` shows it and reports partial changes, which are merged back in. When the
 * hook reports a policy that is still missing, a notice with its text takes the place of the form.
 * The dialog cannot be closed while a creation is pending.
 */
import { useState } from 'react';
import { useStore } from 'zustand';
import { credentialsStore } from '../../../connections/index.ts';
import {
  Button,
  Checkbox,
  ChoiceField,
  DialogBody,
  FieldHint,
  FramedDialogFooter,
  Label,
  TextField,
  WorkDialog,
} from '../../../ui/index.ts';
import { type DistributionForm, emptyForm, namesOf } from './distributionForm.ts';
import { MissingPolicyNotice } from './MissingPolicyNotice.tsx';
import { useCreateDistribution } from './useCreateDistribution.ts';

interface Props {
  isOpen: boolean;
  onOpenChange: (isOpen: boolean) => void;
  /** The bucket that Browse shows. */
  initialBucket: string | undefined;
}

/** Puts a bucket or another server behind a new distribution. What was entered stays while the page does. */
export function CreateDistributionDialog({ isOpen, onOpenChange, initialBucket = '' }: Props) {
  // `missing` outlives closing the dialog, as the component stays mounted; it goes away through
  // `forgetMissing`.
  const { create, isPending, missing, forgetMissing } = useCreateDistribution(() => onOpenChange(false));
  const [form, setForm] = useState(emptyForm);
  // Starts as false, so a dialog that is already open on its first render also goes through the
  // opening step below.
  const [wasOpen, setWasOpen] = useState(false);
  // Runs once for each change of `isOpen`. Storing the new value at once ends the condition, and
  // doing so during rendering means the form does not first show with the old bucket.
  if (isOpen !== wasOpen) {
    setWasOpen(isOpen);
    if (isOpen) {
      // A notice from the last creation would otherwise still cover the form.
      forgetMissing();
      // Just the bucket is replaced, the other entries stay. With no bucket given it becomes an
      // empty string, so an S3 origin has to be picked before Create is enabled.
      setForm({ ...form, bucket: initialBucket });
    }
  }
  // Tests just the origin type in use: with a custom origin, a bucket picked earlier does not
  // count, and a domain of spaces trims to an empty string and keeps Create disabled.
  const hasOrigin = form.originType === 's3' ? form.bucket : form.domain.trim();
  // Logging needs a bucket, but the log prefix may stay empty.
  const hasLogs = !form.isLogged || form.logBucket;

  // The Create button stands in the footer, outside the form element, and submits it through the
  // shared id "create-distribution". The two must stay equal, or the button does nothing. The
  // button is dropped along with the form once `missing` is set, so the same creation cannot be
  // submitted from the notice.
  return (
    <WorkDialog
      open={isOpen}
      onOpenChange={(next) => !isPending && onOpenChange(next)}
      hideClose={isPending}
      title="Create CloudFront Distribution"
      description="Configure an S3 or custom origin."
      className="max-w-2xl"
    >
      <DialogBody>
        {missing ? (
          <MissingPolicyNotice missing={missing} />
        ) : (
          <form
            id="create-distribution"
            onSubmit={(event) => {
              event.preventDefault();
              void create(form);
            }}
          >
            <fieldset disabled={isPending} className="grid gap-4">
              <Fields form={form} set={(changes) => setForm((before) => ({ ...before, ...changes }))} />
            </fieldset>
          </form>
        )}
      </DialogBody>
      <FramedDialogFooter>
        <Button variant="outline" disabled={isPending} onClick={() => onOpenChange(false)}>
          {missing ? 'Close' : 'Cancel'}
        </Button>
        {!missing && (
          <Button
            type="submit"
            form="create-distribution"
            disabled={!hasOrigin || !hasLogs}
            loading={isPending}
            loadingText="Creating distribution…"
          >
            Create
          </Button>
        )}
      </FramedDialogFooter>
    </WorkDialog>
  );
}

interface FieldsProps {
  form: DistributionForm;
  /**
   * Takes just the fields that change. The dialog merges them into the latest state and not the
   * rendered one, so two changes before the next render both survive.
   */
  set: (changes: Partial<DistributionForm>) => void;
}

function Fields({ form, set }: FieldsProps) {
  const names = useStore(credentialsStore, ({ buckets }) => buckets);
  // `ChoiceField` is given a map from value to label, and here both are the name: ["photos",
  // "logs"] becomes { photos: "photos", logs: "logs" }.
  const buckets = Object.fromEntries(names.map((name) => [name, name]));
  // Hiding a field does not clear it. After a switch to a custom origin and back, the bucket is
  // still chosen, and a certificate or log bucket stays in the form when its field is gone, so
  // code that reads the form has to look at the names, `originType` and `isLogged` too. The
  // certificate is asked for just when `namesOf` finds at least one name.
  return (
    <>
      <ChoiceField
        label="Origin Type"
        choices={{ s3: 'S3 Bucket', custom: 'Custom Origin' }}
        value={form.originType}
        onChange={(originType) => set({ originType })}
      />
      {form.originType === 's3' ? (
        <>
          <ChoiceField
            label="S3 Bucket"
            placeholder="Select a bucket"
            choices={buckets}
            value={form.bucket}
            onChange={(bucket) => set({ bucket })}
          />
          <div className="grid gap-1.5">
            <Option
              label="Use Origin Access Control (OAC) — recommended"
              isOn={form.isSigned}
              onChange={(isSigned) => set({ isSigned })}
            />
            <FieldHint>
              {form.isSigned
                ? 'An OAC will be created and attached so CloudFront signs S3 origin requests with SigV4, and the bucket policy will let this distribution read the bucket. The bucket itself stays fully private (Block Public Access can stay on).'
                : "Unchecked = no auth on the origin. CloudFront will request the bucket as an anonymous client, so the bucket must allow anonymous GETs (public bucket policy or static-website-hosting). This is not OAI — OAI is deprecated for new distributions and we don't wire it up; OAC is the recommended path."}
            </FieldHint>
          </div>
        </>
      ) : (
        <TextField
          label="Origin Domain Name"
          placeholder="origin.example.com"
          value={form.domain}
          onChange={(domain) => set({ domain })}
        />
      )}
      <TextField
        label="Default Root Object"
        placeholder="index.html"
        value={form.rootObject}
        onChange={(rootObject) => set({ rootObject })}
      />
      <TextField
        label="CNAMEs (Comma separated)"
        placeholder="www.example.com"
        value={form.names}
        onChange={(next) => set({ names: next })}
      />
      {namesOf(form).length > 0 && (
        <TextField
          label="ACM certificate ARN (us-east-1)"
          placeholder="arn:aws:acm:us-east-1:123456789012:certificate/…"
          hint="CloudFront custom domains require a matching certificate issued or imported in US East (N. Virginia)."
          value={form.certificate}
          onChange={(certificate) => set({ certificate })}
        />
      )}
      <TextField
        label="Comment"
        placeholder="My Distribution"
        value={form.comment}
        onChange={(comment) => set({ comment })}
      />
      <Option
        label="Enable Distribution"
        isOn={form.isEnabled}
        onChange={(isEnabled) => set({ isEnabled })}
      />
      <Option label="Enable Access Logging" isOn={form.isLogged} onChange={(isLogged) => set({ isLogged })} />
      {form.isLogged && (
        <div className="grid grid-cols-2 items-start gap-4">
          <ChoiceField
            label="Log Bucket"
            placeholder="Select a bucket for logs"
            choices={buckets}
            value={form.logBucket}
            onChange={(logBucket) => set({ logBucket })}
          />
          <TextField
            label="Log Prefix"
            placeholder="logs/"
            value={form.logPrefix}
            onChange={(logPrefix) => set({ logPrefix })}
          />
        </div>
      )}
    </>
  );
}

interface OptionProps {
  label: string;
  isOn: boolean;
  onChange: (isOn: boolean) => void;
}

function Option({ label, isOn, onChange }: OptionProps) {
  // The comparison with `true` turns the checkbox's state into a plain boolean; a state that is
  // neither on nor off counts as off.
  return (
    <Label className="w-fit font-normal">
      <Checkbox checked={isOn} onCheckedChange={(state) => onChange(state === true)} />
      {label}
    </Label>
  );
}
