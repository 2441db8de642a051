/*
 * Reads an object's tags on opening and shows them in a form whose edits are kept outside the
 * dialog. The kept draft is shared with the inline editor and outlives a closing, while the
 * reading is asked for anew. The form gets both, so its fields can tell when the tags have changed
 * since the draft began. Saving or discarding removes the draft, and the fields fall back to the
 * reading.
 */
import { MAX_TAGS_PER_OBJECT, type Tag } from '@corvane/bridge/bucket-settings/tags.ts';
import { Tags } from 'lucide-react';
import { failureTitle } from '../../answers/describeFailure.ts';
import { ProviderGated } from '../../connections/index.ts';
import { useKeptEdits } from '../../hooks/useKeptEdits.ts';
import {
  Button,
  Dialog,
  DialogBody,
  DialogDescription,
  DialogTitle,
  ExactName,
  FramedDialogContent,
  FramedDialogFooter,
  FramedDialogHeader,
  PageState,
} from '../../ui/index.ts';
import type { ToolDialogProps } from '../../window/index.ts';
import { type LastReading, ReadFailure } from '../ReadFailure.tsx';
import { TagFields } from './TagFields.tsx';
import { useObjectTagging } from './useObjectTagging.ts';
import { useSaveObjectTags } from './useSaveObjectTags.ts';
import type { TagDraft, TagSaving } from './useSaveTags.ts';

type Props = Pick<ToolDialogProps, 'isOpen' | 'onOpenChange' | 'bucketName' | 'objectKey'>;

/** Shows and changes the tags of an object. Mount it anew for each opening: what was typed is there again. */
export function ObjectTagsDialog({ isOpen, onOpenChange, bucketName, objectKey }: Props) {
  // Says which object is meant to the reading, the kept edits and the saving alike, so that all
  // three are about the same one.
  const object = { bucketName, key: objectKey };
  // Others may have changed them since the Inspector read them.
  const reading = useObjectTagging(object, { enabled: isOpen, staleTime: 0 });
  // Undefined as long as nothing is edited. A draft from the Inspector or from an earlier opening
  // is there on the first render, before the tags have been read.
  const [draft, setDraft] = useKeptEdits<TagDraft>('tags', object);
  const saving = useSaveObjectTags(object, {
    saved: (count) =>
      count
        ? { title: 'Saved', message: 'Object tags updated' }
        : { title: 'Tags Removed', message: 'All object tags removed' },
    failed: failureTitle,
  });
  // While a save is under way the dialog ignores requests to close and hides its close button, so
  // the user is there to see how it ends.
  const { isPending: isSaving } = saving;
  return (
    <Dialog open={isOpen} onOpenChange={(next) => !isSaving && onOpenChange(next)}>
      <FramedDialogContent hideClose={isSaving}>
        <FramedDialogHeader>
          <DialogTitle>Object Tags</DialogTitle>
          <DialogDescription className="wrap-anywhere max-h-25 overflow-y-auto">
            <ExactName name={objectKey} />
          </DialogDescription>
        </FramedDialogHeader>
        {reading.isPending ? (
          <PageState variant="loading" title="Loading object tags" />
        ) : reading.isLoadingError ? (
          <ReadFailure what="the object's tags" permission="s3:GetObjectTagging" reading={reading} />
        ) : (
          <TagForm
            reading={reading}
            draft={draft}
            onDraft={setDraft}
            saving={saving}
            onClose={() => onOpenChange(false)}
          />
        )}
      </FramedDialogContent>
    </Dialog>
  );
}

interface TagFormProps {
  /**
   * The last tags read. They remain usable when a later read fails, as just a failed first read
   * replaces the form.
   */
  reading: LastReading<readonly Tag[]>;
  /**
   * The edited rows with the tags they began from, or undefined when there is nothing to save. The
   * buttons to save and discard depend on it.
   */
  draft: TagDraft | undefined;
  onDraft: (draft: TagDraft | undefined) => void;
  saving: TagSaving;
  onClose: () => void;
}

function TagForm({ reading, draft, onDraft, saving, onClose }: TagFormProps) {
  const { save, isPending, clearProblem } = saving;
  // Serves the Discard button and is also what a save is given to call when done. Both end without
  // a draft, so that the fields show the reading again. The problem goes too, as it was about rows
  // that no longer exist.
  const discard = () => {
    clearProblem();
    onDraft(undefined);
  };
  return (
    <form
      className="contents"
      onSubmit={(event) => {
        event.preventDefault();
        // A submit without a draft does nothing. After a failed save the draft stays, because
        // `discard` is handed over and not called here.
        if (draft) void save(draft, discard);
      }}
    >
      <DialogBody className="flex flex-col gap-3">
        <TagFields
          title={(count) => `Tags (${count}/${MAX_TAGS_PER_OBJECT})`}
          addLabel="Add"
          most={MAX_TAGS_PER_OBJECT}
          reading={reading}
          draft={draft}
          onDraft={onDraft}
          saving={saving}
          nothing={
            <PageState
              variant="empty"
              icon={<Tags />}
              title="No tags on this object"
              description="Add up to 10 key/value tags."
            />
          }
        />
      </DialogBody>
      <FramedDialogFooter>
        <Button variant="outline" disabled={isPending} onClick={onClose}>
          Close
        </Button>
        {draft && (
          <>
            <Button variant="outline" disabled={isPending} onClick={discard}>
              Discard changes
            </Button>
            <Button type="submit" loading={isPending} loadingText="Saving...">
              Save Tags
            </Button>
          </>
        )}
      </FramedDialogFooter>
    </form>
  );
}

/** The dialog, or why the connection's provider has no tags. */
export const GatedObjectTagsDialog = ProviderGated(ObjectTagsDialog, {
  capability: 'tagging',
  feature: 'Object tagging',
});
