/*
 * Draws the policy part of the profile form inside a section that can be folded, and says in its
 * description what the present settings amount to. It keeps no state: values come from the form,
 * and a control reports just the field it changed. Numbers stay text here and are converted when
 * profileOf builds the profile to save.
 */
import type { ComponentProps } from 'react';
import {
  ChoiceField,
  CollapsibleSection,
  Field,
  NumberField,
  OptionCard,
  Textarea,
  TextField,
} from '../../ui/index.ts';
import { PullFields } from './PullFields.tsx';
import type { ProfileForm } from './profileForm.ts';

/**
 * The owner has to merge what onChange reports into its form, since the fields that were not
 * touched are missing from it.
 */
interface Props {
  form: ProfileForm;
  onChange: (changes: Partial<ProfileForm>) => void;
}

/**
 * The keys are the values stored in the profile, so renaming one changes what is saved; the texts
 * are only shown.
 */
const symlinkPolicies = {
  skip: 'Skip all symlinks',
  'follow-internal': 'Follow symlinks inside the selected folder',
};

/** What is right for most as it is, folded away. */
export function PolicyFields({ form, onChange }: Props) {
  const { autoSync, deleteRemoteOnLocalDelete, requirePreviewOnEverySync } = form;
  // The parts are read as one line, so only the first begins with a capital. The defaults of a new
  // profile give "Changes are uploaded by themselves · changes in S3 come when you pull · files
  // deleted here stay in S3 and come back with a pull". The approval part is added only when
  // previews are required.
  const summary = [
    autoSync ? 'Changes are uploaded by themselves' : 'Uploads only when you ask for it',
    ...(requirePreviewOnEverySync ? ['each push waits for your approval'] : []),
    form.autoPullEnabled ? 'changes in S3 are downloaded' : 'changes in S3 come when you pull',
    deleteRemoteOnLocalDelete
      ? 'files deleted here are deleted from S3, too'
      : 'files deleted here stay in S3 and come back with a pull',
  ];
  // The Region counts towards isComplete, so while it is empty the submit button stays disabled.
  // Opening the section then shows the field that is in the way.
  return (
    <CollapsibleSection
      title="Safety and transfer policy"
      description={summary.join(' · ')}
      // A connection without a Region needs one here.
      defaultOpen={!form.region}
    >
      <div className="grid gap-4">
        <div className="grid gap-2">
          <OptionCard
            label="Auto-sync"
            detail="Upload each change as soon as it is saved."
            checked={autoSync}
            onChange={(autoSync) => onChange({ autoSync })}
          />
          <OptionCard
            label="Mirror local deletions to S3"
            detail={
              <>
                Off by default. Deleting a local file can delete its S3 copy. Enable Require preview for every
                push to approve these changes first.
                <span className="mt-1 block text-ink">{describeDeletion(form)}</span>
              </>
            }
            checked={deleteRemoteOnLocalDelete}
            onChange={(deleteRemoteOnLocalDelete) => onChange({ deleteRemoteOnLocalDelete })}
          />
          <OptionCard
            label="Require preview for every push"
            detail="Pause each push with changes until you approve it, including any planned deletions from S3."
            checked={requirePreviewOnEverySync}
            onChange={(requirePreviewOnEverySync) => onChange({ requirePreviewOnEverySync })}
          />
          <OptionCard
            label="Preserve timestamps and POSIX permissions"
            checked={form.preserveFileMetadata}
            onChange={(preserveFileMetadata) => onChange({ preserveFileMetadata })}
          />
          <OptionCard
            label="Desktop completion and failure notifications"
            checked={form.notificationsEnabled}
            onChange={(notificationsEnabled) => onChange({ notificationsEnabled })}
          />
        </div>
        <PullFields form={form} onChange={onChange} />
        <Field
          label="Include Patterns (optional, one per line)"
          hint="When set, only matching files are considered; excludes still win."
        >
          {(attributes) => (
            <Textarea
              {...attributes}
              rows={2}
              placeholder={'src/**\npublic/**'}
              value={form.includePatterns}
              onChange={({ target }) => onChange({ includePatterns: target.value })}
            />
          )}
        </Field>
        <div className="grid items-start gap-4 sm:grid-cols-2">
          <TextField
            label="Region"
            placeholder="us-east-1"
            value={form.region}
            onChange={(region) => onChange({ region })}
          />
          <ChoiceField
            label="Symlink policy"
            choices={symlinkPolicies}
            value={form.symlinkPolicy}
            onChange={(symlinkPolicy) => onChange({ symlinkPolicy })}
          />
        </div>
        <div className="grid items-end gap-4 sm:grid-cols-2">
          <LimitField
            label="Upload limit (MiB/s, blank = unlimited)"
            value={form.uploadLimit}
            onChange={(uploadLimit) => onChange({ uploadLimit })}
          />
          <LimitField
            label="Download limit (MiB/s, blank = unlimited)"
            value={form.downloadLimit}
            onChange={(downloadLimit) => onChange({ downloadLimit })}
          />
          <NumberField
            label="Automatic transfers start hour"
            min={0}
            max={23}
            value={form.startHour}
            onChange={(startHour) => onChange({ startHour })}
          />
          <NumberField
            label="Automatic transfers end hour"
            min={0}
            max={23}
            value={form.endHour}
            onChange={(endHour) => onChange({ endHour })}
          />
        </div>
        <p className="-mt-2 text-muted text-xs">
          Uses local time. Equal start/end means all day; overnight windows are supported.
        </p>
      </div>
    </CollapsibleSection>
  );
}

/** What becomes of the copy of a file that the user deletes. */
function describeDeletion({ deleteRemoteOnLocalDelete, requirePreviewOnEverySync }: ProfileForm): string {
  // Without mirroring, the preview setting makes no difference to a deletion, so it is looked at
  // only below. With mirroring there are two endings: "once you have approved it" when previews
  // are required, otherwise "with the next sync". Keep these texts in step with the summary above,
  // which describes the same switch.
  if (!deleteRemoteOnLocalDelete)
    return 'As it is now, a file that you delete here stays in the bucket, and comes back with the next pull.';
  const moment = requirePreviewOnEverySync ? 'once you have approved it' : 'with the next sync';
  return `As it is now, a file that you delete here is deleted from the bucket, too, ${moment}.`;
}

/**
 * The value is text in MiB per second. When saving, bytesOf multiplies it by 1,048,576, so "0.25"
 * becomes 262,144 bytes. A blank becomes 0, and limitText turns 0 back into a blank, which is how
 * "Unlimited" survives saving and reopening. The min is not enforced on submit because the
 * surrounding form has noValidate; bytesOf throws for a negative amount instead.
 */
function LimitField(props: Pick<ComponentProps<typeof TextField>, 'label' | 'value' | 'onChange'>) {
  return <TextField type="number" min={0} step={0.25} placeholder="Unlimited" {...props} />;
}
