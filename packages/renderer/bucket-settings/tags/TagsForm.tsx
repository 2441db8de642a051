/*
 * Holds the unsaved draft of a set of tags and wraps its fields in a form that saves or discards
 * it. `TagFields` reports edits into the draft, submitting hands the draft to `useSaveTags`, and
 * the save buttons exist only while there is a draft. The caller decides through `send` where the
 * tags go.
 */
import type { Tag, TagEdits } from '@corvane/bridge/bucket-settings/tags.ts';
import { Tags } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { failureTitle } from '../../answers/describeFailure.ts';
import { explainFailure } from '../../failures/index.ts';
import { Button, SectionTitle, type ToastRequest } from '../../ui/index.ts';
import type { LastReading } from '../ReadFailure.tsx';
import { NoSetting } from '../setting/NoSetting.tsx';
import { useFocusAfterWork } from '../setting/useFocusAfterWork.ts';
import { TagFields } from './TagFields.tsx';
import { type TagDraft, useSaveTags } from './useSaveTags.ts';

interface Props {
  title: string;
  /** Stands there without any. */
  nothing: ReactNode;
  most: number;
  reading: LastReading<readonly Tag[]>;
  /** Saves what the user has changed, and answers what he is told of it. */
  send: (edits: TagEdits) => Promise<ToastRequest>;
}

/** The tags of a bucket or the like, with what changes them. */
export function TagsForm({ title, nothing, most, reading, send }: Props) {
  // Undefined stands for no changes. The buttons, the `data-unsaved` mark and the submit handler
  // all go by this.
  const [draft, setDraft] = useState<TagDraft>();
  const saving = useSaveTags({
    // What else AWS has against them, it says itself.
    validate: (tags) => (tags.every(({ key }) => key.trim()) ? undefined : 'Every tag needs a key.'),
    send,
    // Turns a thrown error into the title and message that the user is shown.
    describeFailure: (error) => ({
      title: failureTitle(error),
      message: explainFailure(error, 'Failed'),
    }),
  });
  const saveButton = useFocusAfterWork(saving.isPending);
  // Forgets the edits and the problem together, so that a message about dropped rows does not
  // stay. Without a draft the fields fall back to the latest reading.
  const discard = () => {
    saving.clearProblem();
    setDraft(undefined);
  };
  return (
    <form
      data-unsaved={draft && ''}
      className="grid gap-2"
      onSubmit={(event) => {
        // Keeps the browser from sending the form itself and loading the page anew.
        event.preventDefault();
        // Enter in an untouched field submits the form too, and then there is nothing to save.
        // `discard` goes along to the save as its callback.
        if (draft) void saving.save(draft, discard);
      }}
    >
      <TagFields
        title={(count) => <SectionTitle title={title} count={count} />}
        addLabel="Add Tag"
        most={most}
        reading={reading}
        draft={draft}
        onDraft={setDraft}
        saving={saving}
        nothing={<NoSetting icon={Tags}>{nothing}</NoSetting>}
      />
      {draft && (
        <div className="mt-1 flex gap-2">
          <Button ref={saveButton} type="submit" loading={saving.isPending} loadingText="Saving...">
            Save Tags
          </Button>
          <Button variant="outline" disabled={saving.isPending} onClick={discard}>
            Cancel
          </Button>
        </div>
      )}
    </form>
  );
}
