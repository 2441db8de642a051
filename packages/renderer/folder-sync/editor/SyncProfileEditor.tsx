/*
 * Edits a sync profile as a form made of two layers: the values it started with, and over them
 * only what the user has changed. Saving turns the result into a profile, sends it, and drops the
 * edits once that has succeeded. A new profile also takes its name and prefix from the chosen
 * folder for as long as the user has not picked others. Failures of saving and of choosing a
 * folder end up in the same alert.
 */
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { ArrowLeft, FolderOpen } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { useStore } from 'zustand';
import { messageOf } from '../../answers/messageOf.ts';
import { credentialsStore, useEffectiveRegion } from '../../connections/index.ts';
import { useKeptEdits } from '../../hooks/useKeptEdits.ts';
import { useSteady } from '../../hooks/useSteady.ts';
import { useChange, useSingleFlight } from '../../requests/index.ts';
import { lastPartOf } from '../../text/lastPartOf.ts';
import {
  Alert,
  Button,
  DialogBody,
  Field,
  FramedDialogFooter,
  Input,
  SuggestingInput,
  Textarea,
} from '../../ui/index.ts';
import { refusable } from '../refusable.ts';
import { profilesKey } from '../useFolderSync.ts';
import { AccountNote } from './AccountNote.tsx';
import { FirstRunChoice } from './FirstRunChoice.tsx';
import { PolicyFields } from './PolicyFields.tsx';
import { ProposalField } from './ProposalField.tsx';
import { type BucketPlace, formOf, isComplete, type ProfileForm, profileOf } from './profileForm.ts';

interface Props {
  /** None for a new profile. */
  profile: FolderSyncProfile | undefined;
  /** Where a new profile is likely meant to keep its copy. */
  place: BucketPlace;
  onLeave: () => void;
  /**
   * Gets the profile as it was sent, with the id that profileOf made for it.
   */
  onCreated: (profile: FolderSyncProfile) => void;
}

/** Makes a profile, or changes one. */
export function SyncProfileEditor({ profile, place, onLeave, onCreated }: Props) {
  const isNew = profile === undefined;
  const region = useEffectiveRegion();
  const buckets = useStore(credentialsStore, (state) => state.buckets);
  // Taken once, when the editor is mounted, so showing another profile needs a fresh mount.
  // profileOf compares the prefix with this one: a stored "a/" that was not touched is saved as
  // "a/", while a typed "a/" becomes "a".
  const [initial] = useState(() => formOf(profile, place, region));
  // Undefined means that nothing was changed. A new profile has no id yet, so its edits are filed
  // under the bucket and prefix it was opened for.
  const [edits, setEdits] = useKeptEdits<Partial<ProfileForm>>(
    'folder-sync',
    isNew ? { bucketName: place.bucket, key: place.prefix } : { key: profile.id },
  );
  const form = { ...initial, ...edits };
  const change = (changes: Partial<ProfileForm>) => setEdits({ ...edits, ...changes });
  // No flag is stored: a text counts as proposed while it equals the last part of the folder's
  // path. One typed by hand that happens to match counts, too.
  const isProposal = (text: string) => isNew && text === lastPartOf(form.localPath);
  const { takeFolder } = useSteady({
    /** A new profile is called like its folder, and so is the copy, unless the user wants another name. */
    takeFolder(localPath: string) {
      // This has to compare with the old folder, before the change replaces it. Going from
      // /work/site to /work/blog turns the name "site" into "blog", while a prefix "live" stays.
      // In a saved profile nothing counts as a proposal, so only an empty text is filled.
      const follow = (text: string) => (!text || isProposal(text) ? lastPartOf(localPath) : text);
      change({ localPath, name: follow(form.name), s3Prefix: follow(form.s3Prefix) });
    },
  });

  const send = useChange({
    request: (input: FolderSyncProfile) => refusable(api.folderSyncSaveProfile(input)),
    reason: 'The profile could not be saved.',
    touches: () => [profilesKey],
  });
  const [refusal, setRefusal] = useState('');
  const { run: save, isPending } = useSingleFlight(async () => {
    setRefusal('');
    try {
      // Stays inside the try because profileOf throws when a limit is negative or not a number,
      // and that message belongs in the alert.
      const next = profileOf(form, initial, profile);
      await send(next);
      // Comes after the send, so that a refused profile keeps what was typed.
      setEdits(undefined);
      if (isNew) onCreated(next);
      else onLeave();
    } catch (error) {
      setRefusal(messageOf(error, 'The profile could not be saved.'));
    }
  });
  const { run: chooseFolder } = useSingleFlight(async () => {
    try {
      const { path, error } = await api.folderSyncSelectFolder();
      if (error) throw new Error(error);
      // Null means that no folder was picked, and the form stays as it is.
      if (path !== null) takeFolder(path);
    } catch (error) {
      setRefusal(messageOf(error, 'The folder could not be chosen.'));
    }
  });

  const alert = useRef<HTMLDivElement>(null);
  // The alert stands below the policy section and may be out of view. With "nearest", nothing
  // moves if it can already be seen. Waiting for the effect ensures that the alert is rendered
  // before it is looked up.
  useEffect(() => {
    if (refusal) alert.current?.scrollIntoView({ block: 'nearest' });
  }, [refusal]);
  // Leaving discards the edits, for Back as well as for Cancel.
  const leave = () => {
    setEdits(undefined);
    onLeave();
  };
  // The unsaved mark falls back to undefined rather than false, because React would write a false
  // data attribute as the text "false" and the attribute would still be present.
  return (
    <form
      className="flex min-h-0 flex-1 flex-col"
      data-unsaved={edits !== undefined || undefined}
      // The main process says what is wrong with a number.
      noValidate
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and load the page anew.
        event.preventDefault();
        if (isComplete(form)) void save();
      }}
    >
      <DialogBody className="flex flex-col gap-4 pt-3">
        <Button variant="ghost" size="sm" className="-ml-2.5 self-start" onClick={leave}>
          <ArrowLeft aria-hidden />
          Back to profiles
        </Button>
        <Field label="Local Folder">
          {(attributes) => (
            <div className="flex gap-1.5">
              <Input
                {...attributes}
                autoFocus
                placeholder="/path/to/folder"
                value={form.localPath}
                onChange={({ target }) => change({ localPath: target.value })}
                onBlur={() => isNew && form.localPath && takeFolder(form.localPath)}
              />
              <Button variant="outline" aria-label="Choose local folder" onClick={chooseFolder}>
                <FolderOpen aria-hidden />
                Choose…
              </Button>
            </div>
          )}
        </Field>
        <ProposalField
          isProposal={isProposal(form.name)}
          label="Profile Name"
          placeholder="My Project Sync"
          value={form.name}
          onChange={(name) => change({ name })}
        />
        <div className="grid items-start gap-4 sm:grid-cols-2">
          <Field label="S3 Bucket">
            {(attributes) => (
              <SuggestingInput
                {...attributes}
                placeholder="my-bucket"
                value={form.bucketName}
                suggestions={buckets}
                onValueChange={(bucketName) => change({ bucketName })}
              />
            )}
          </Field>
          <ProposalField
            isProposal={isProposal(form.s3Prefix)}
            label="S3 Prefix"
            placeholder="deploy/assets"
            hint="The folder in the bucket that gets the copy."
            value={form.s3Prefix}
            onChange={(s3Prefix) => change({ s3Prefix })}
          />
        </div>
        <Field
          label="Exclude Patterns (one per line)"
          hint=".git, .DS_Store, node_modules are excluded by default"
        >
          {(attributes) => (
            <Textarea
              {...attributes}
              rows={3}
              placeholder={'*.log\nbuild/**\n.env'}
              value={form.excludePatterns}
              onChange={({ target }) => change({ excludePatterns: target.value })}
            />
          )}
        </Field>
        {isNew && (
          <FirstRunChoice
            mode={form.initialSyncMode}
            onChange={(initialSyncMode) => change({ initialSyncMode })}
          />
        )}
        <PolicyFields form={form} onChange={change} />
        {refusal && (
          <Alert ref={alert} variant="destructive" title="Profile not saved">
            {refusal}
          </Alert>
        )}
        <AccountNote />
      </DialogBody>
      <FramedDialogFooter>
        <Button variant="outline" disabled={isPending} onClick={leave}>
          Cancel
        </Button>
        <Button
          type="submit"
          disabled={!isComplete(form)}
          loading={isPending}
          loadingText={isNew ? 'Creating…' : 'Updating…'}
        >
          {isNew ? 'Create Profile' : 'Update Profile'}
        </Button>
      </FramedDialogFooter>
    </form>
  );
}
