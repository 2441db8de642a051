/*
 * Draws the form for a new drive: folder, writes, encryption and the retained cache. It keeps no
 * state of its own; a change hands a whole new form to the parent, which passes it back in. The
 * fields for passwords and cache limits appear once their choice is made. Submitting calls onMount
 * without arguments, so the parent mounts the form it holds.
 */
import { Button, ExactName, Input, TextField } from '../ui/index.ts';
import { ChoiceWithText } from './ChoiceWithText.tsx';
import { type DriveForm, isDriveFormReady } from './driveForm.ts';
import { MountFolderField } from './MountFolderField.tsx';

interface Props {
  /** What is to be mounted, as in "bucket/folder". */
  name: string;
  /**
   * Unticking encryption or retained reads hides the fields below but changes just that one flag
   * here. What was typed stays in the form, so whoever reads it must look at isEncrypted and
   * retainsReads first.
   */
  form: DriveForm;
  /**
   * Readiness from outside the form. The mount button needs this, no busy action, and a form that
   * isDriveFormReady accepts.
   */
  isReady: boolean;
  isBusy: boolean;
  /**
   * Gets the complete form and not just the field that changed.
   */
  onChange: (form: DriveForm) => void;
  /**
   * Comes from the folder dialog; typing in the fields does not call it.
   */
  onFailure: (reason: string) => void;
  onMount: () => void;
}

/** What the user says about a new drive. */
export function NewDriveForm({ name, form, isReady, isBusy, onChange, onFailure, onMount }: Props) {
  // Merges into the form of the current render. Two calls in one event would both start from the
  // same form, and the second would undo the first, so changes that belong together must go in one
  // call.
  const set = (changes: Partial<DriveForm>) => onChange({ ...form, ...changes });
  return (
    <form
      className="grid gap-3"
      noValidate
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and load the page anew. Its own
        // checks are off through noValidate, so min and max on the number fields do not hold back
        // a submit; that is left to the disabled button, which also stops the Enter key.
        event.preventDefault();
        onMount();
      }}
    >
      <MountFolderField
        name="Virtual drive mount directory"
        value={form.mountPath}
        onChange={(mountPath) => set({ mountPath })}
        onFailure={onFailure}
      />
      <ChoiceWithText
        label="Allow writes and deletes"
        isChosen={form.allowWrites}
        onChange={(allowWrites) => set({ allowWrites })}
      >
        Enables a plaintext local write cache and translates filesystem changes into S3 PUT/DELETE requests.
        Saved files upload a few seconds after they close; unmounting waits for them, and a file that cannot
        be uploaded yet is kept on this computer until it can.
      </ChoiceWithText>
      <ChoiceWithText
        label="Use interoperable rclone crypt encryption"
        isChosen={form.isEncrypted}
        onChange={(isEncrypted) => set({ isEncrypted })}
      >
        Standard rclone crypt format with encrypted file and directory names. Reopen it in Corvane or any
        rclone client using the same two passwords.
      </ChoiceWithText>
      {form.isEncrypted && (
        <div className="ml-6 grid gap-2 sm:grid-cols-2">
          <Input
            type="password"
            autoComplete="new-password"
            placeholder="Encryption password"
            aria-label="rclone crypt password"
            value={form.cryptPassword}
            onChange={({ target }) => set({ cryptPassword: target.value })}
          />
          <Input
            type="password"
            autoComplete="new-password"
            placeholder="Optional filename salt password"
            aria-label="rclone crypt salt password"
            value={form.cryptSaltPassword}
            onChange={({ target }) => set({ cryptSaltPassword: target.value })}
          />
        </div>
      )}
      <ChoiceWithText
        label="Retain downloaded files for cached reads"
        isChosen={form.retainsReads}
        onChange={(retainsReads) => set({ retainsReads })}
      >
        Keeps plaintext copies after unmount so previously opened files can be reused during temporary
        connectivity loss. New paths and directory refreshes still require S3.
      </ChoiceWithText>
      {form.retainsReads && (
        <div className="ml-6 grid gap-3 sm:grid-cols-2">
          <TextField
            label="Maximum cache size (MiB)"
            aria-label="Maximum virtual drive cache size in MiB"
            type="number"
            min={128}
            max={1_048_576}
            value={form.cacheMaxSizeMiB}
            onChange={(cacheMaxSizeMiB) => set({ cacheMaxSizeMiB })}
          />
          <TextField
            label="Maximum cache age (hours)"
            aria-label="Maximum virtual drive cache age in hours"
            type="number"
            min={1}
            max={8760}
            value={form.cacheMaxAgeHours}
            onChange={(cacheMaxAgeHours) => set({ cacheMaxAgeHours })}
          />
        </div>
      )}
      <Button
        type="submit"
        className="max-w-full justify-self-end"
        disabled={isBusy || !isReady || !isDriveFormReady(form)}
      >
        <span className="truncate">
          Mount <ExactName name={name} />
        </span>
      </Button>
    </form>
  );
}
