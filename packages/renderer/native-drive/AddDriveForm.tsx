/*
 * Offers to add one S3 folder as a drive in the system's file app, or shows the existing drive for
 * it. The folder is first brought to one spelling, then looked for among the active drives; if it
 * is found, a button to reveal it replaces the form. Otherwise the form collects a name and the
 * access, and hands them to the add action of the drives object passed in. That object also
 * supplies the status, the busy flag and the name of the app.
 */
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { Check, Eye, PencilLine, ShieldCheck } from 'lucide-react';
import { useState } from 'react';
import {
  Button,
  InlineNotice,
  KeyName,
  RadioGroup,
  RadioGroupOption,
  Section,
  TextField,
} from '../ui/index.ts';
import type { DriveTarget } from './driveReview.ts';
import type { NativeDrives } from './useNativeDrives.ts';

interface Props {
  target: DriveTarget;
  drives: NativeDrives;
}

/**
 * Strips slashes at both ends but keeps those inside: "/photos/2024/" becomes "photos/2024". A
 * missing prefix becomes an empty string, which stands for the whole bucket.
 */
const trimmed = (prefix = '') => prefix.replace(/^\/+|\/+$/g, '');

/** Makes a drive of the folder that the dialog was opened for, or says that it is one. */
export function AddDriveForm({ target, drives }: Props) {
  const { status, app, isBusy, add, reveal } = drives;
  const [name, setName] = useState('');
  // Starts as read-only, so writing to S3 takes a deliberate choice.
  const [allowsChanges, setAllowsChanges] = useState(false);
  // The trimmed form is needed for the comparison below, where a trailing slash would hide a
  // match. Its last part also forms the suggested name: "photos/2024" in the bucket "media" gives
  // "media – 2024".
  const prefix = trimmed(target.prefix);
  // Bucket and prefix must both match exactly, so a drive of a parent folder doesn't count, nor
  // does an inactive one. While the status is still unknown nothing matches and the form is shown.
  const existing = status?.drives.find(
    (drive) => drive.active && drive.bucket === target.bucket && drive.prefix === prefix,
  );
  if (existing) {
    return (
      <div className="flex items-center gap-2 rounded-md border border-line px-3 py-2.5">
        <Check aria-hidden className="size-4 shrink-0 text-success" />
        <p className="min-w-0 flex-1">
          Already in {app} as “{visibleName(existing.displayName)}”
        </p>
        <Button variant="outline" size="sm" onClick={() => reveal(existing)}>
          Show in {app}
        </Button>
      </div>
    );
  }

  // Compared with false on purpose: an unknown status is not taken as signed out and does not
  // disable the button by itself.
  const isSignedOut = status?.identityAvailable === false;
  const submit = async () => {
    // When adding doesn't succeed, the name and access stay as entered for another try. After
    // success both return to their defaults.
    if (!(await add(target, name, allowsChanges))) return;
    setName('');
    setAllowsChanges(false);
  };
  return (
    <Section title={`Add to ${app}`}>
      <form
        className="grid gap-3 rounded-md border border-line p-3"
        onSubmit={(event) => {
          // Without this the browser would submit the form itself and reload the page.
          event.preventDefault();
          void submit();
        }}
      >
        <p className="flex font-mono text-sm">
          <KeyName name={`s3://${[target.bucket, prefix].filter(Boolean).join('/')}`} />
        </p>
        <TextField
          label={`Name in ${app}`}
          aria-label="Drive name"
          maxLength={64}
          placeholder={prefix ? `${target.bucket} – ${prefix.split('/').at(-1)}` : target.bucket}
          value={name}
          onChange={setName}
        />
        <RadioGroup
          aria-label="Access"
          className="grid-cols-2"
          value={allowsChanges ? 'write' : 'read'}
          onValueChange={(value) => setAllowsChanges(value === 'write')}
        >
          <RadioGroupOption
            card
            value="read"
            icon={<Eye aria-hidden />}
            title="Read-only"
            description="Open and copy files. Nothing on S3 can change."
          />
          <RadioGroupOption
            card
            value="write"
            icon={<PencilLine aria-hidden />}
            title="Read & write"
            description={`Saves, new files, renames and deletes in ${app} update S3.`}
          />
        </RadioGroup>
        {allowsChanges && status?.profileWritesBlocked && (
          <InlineNotice variant="warning">
            This profile has read-only mode turned on in Corvane, so changes made in {app} will be refused
            until you turn it off in Operate → Guardrails.
          </InlineNotice>
        )}
        <div className="flex items-center gap-3">
          <p className="flex min-w-0 flex-1 items-center gap-1.5 text-muted text-xs">
            <ShieldCheck aria-hidden className="size-4 shrink-0" />
            {isSignedOut ? 'Sign in first.' : 'Uses your current sign-in. Credentials never leave Corvane.'}
          </p>
          <Button type="submit" disabled={isBusy || isSignedOut}>
            Add to {app}
          </Button>
        </div>
      </form>
    </Section>
  );
}
