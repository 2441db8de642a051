/*
 * Shows an object's tags as a list and swaps it for a form while they are edited. A draft holds
 * the tags as they were when editing began beside the rows as they are now, and its presence
 * decides which of the two shows. Saving or canceling drops the draft and goes back to the list.
 * Opening the dialog first puts a changed draft where the dialog looks for it.
 */
import { Maximize2, Pencil } from 'lucide-react';
import { type ReactNode, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { useCapabilityObstacle } from '../../connections/index.ts';
import { useKeptEdits } from '../../hooks/useKeptEdits.ts';
import { obstacleOf } from '../../requests/index.ts';
import { pluralizeCount } from '../../text/formatNumbers.ts';
import { IconButton, InlineNotice, mergeClassNames, NoticeButton, Section } from '../../ui/index.ts';
import { InlineTagForm } from './InlineTagForm.tsx';
import { TagList } from './TagList.tsx';
import { useObjectTagging } from './useObjectTagging.ts';
import { useSaveObjectTags } from './useSaveObjectTags.ts';
import { isChanged, type TagDraft } from './useSaveTags.ts';

interface Props {
  bucketName: string;
  objectKey: string;
  onOpenTaggingModal: () => void;
}

/** An object's tags in the Inspector, where they can be changed in place. Mount it anew for each object. */
export function InlineTagEditor(props: Props) {
  // The tags are read in a component of their own, so that no request is made while an obstacle
  // stands.
  const obstacle = useCapabilityObstacle('tagging');
  if (!obstacle) return <ObjectTags {...props} />;
  return (
    <Section title="Tags">
      <Note>{obstacle}</Note>
    </Section>
  );
}

function ObjectTags({ bucketName, objectKey, onOpenTaggingModal }: Props) {
  const object = { bucketName, key: objectKey };
  const reading = useObjectTagging(object);
  const saving = useSaveObjectTags(object, {
    saved: (count) => ({
      title: 'Tags saved',
      message: count ? `${pluralizeCount(count, 'tag')} saved.` : 'All tags removed.',
    }),
    failed: () => 'Tags not saved',
  });
  const { isReadOnly } = saving;
  const [draft, setDraft] = useState<TagDraft>();
  // The dialog uses the same name and object for its kept edits, and so finds what is put here.
  // Both must change together.
  const [, keepForDialog] = useKeptEdits<TagDraft>('tags', object);
  const editButton = useRef<HTMLButtonElement>(null);
  // Undefined means that the tags are not known, while an empty list means that the object has
  // none. Editing is possible in the second case, not in the first.
  const tags = reading.isPending || reading.isLoadingError ? undefined : reading.data;

  const edit = () => {
    // An object without tags starts with one blank row, as the form puts the focus in its first
    // field and would otherwise have none.
    if (tags) setDraft({ seen: tags, rows: tags.length ? tags : [{ key: '', value: '' }] });
  };
  const stopEditing = () => {
    saving.clearProblem();
    // Renders at once, so that the form is gone and the edit button is back before the focus is
    // looked at. With an ordinary state update the button's ref would still be empty below. When
    // the focused field is removed, the browser falls back to the body, so finding the focus there
    // means that it was lost with the form.
    flushSync(() => setDraft(undefined));
    // The user may be somewhere else by the end of a save.
    if (document.activeElement === document.body) editButton.current?.focus();
  };
  const openDialog = () => {
    // Has to happen before the dialog opens, which then starts from this draft. An unchanged one
    // is left out, so the dialog does not offer to save what nobody edited.
    if (draft && isChanged(draft)) keepForDialog(draft);
    stopEditing();
    onOpenTaggingModal();
  };
  return (
    <Section
      title="Tags"
      count={tags?.length}
      actions={
        <>
          {!draft && (
            <IconButton
              ref={editButton}
              label="Edit tags inline"
              title={
                isReadOnly
                  ? 'This profile is read-only. Allow changes above the list of objects to edit tags.'
                  : 'Edit tags inline'
              }
              compact
              disabled={!tags || isReadOnly}
              onClick={edit}
            >
              <Pencil aria-hidden />
            </IconButton>
          )}
          <IconButton
            label="Edit"
            title="Edit tags in a dialog"
            compact
            disabled={saving.isPending}
            onClick={openDialog}
          >
            <Maximize2 aria-hidden />
          </IconButton>
        </>
      }
    >
      {draft ? (
        <InlineTagForm draft={draft} saving={saving} onDraft={setDraft} onDone={stopEditing} />
      ) : (
        <>
          {isReadOnly && <Note className="pb-1.5">Read-only profile: tag editing is disabled.</Note>}
          {reading.isLoadingError ? (
            <InlineNotice variant="danger">
              Couldn’t load tags: {reasonOf(reading.error)}
              <NoticeButton loading={reading.isFetching} onClick={() => reading.refetch()}>
                Try again
              </NoticeButton>
            </InlineNotice>
          ) : (
            <TagList tags={tags} />
          )}
        </>
      )}
    </Section>
  );
}

/** What S3 says of a denied request is too long for the pane; the dialog has it. */
function reasonOf(error: Error): string {
  // Names the missing permission instead of quoting the answer.
  if (obstacleOf(error) === 'permission') return 'this sign-in lacks the permission s3:GetObjectTagging.';
  return error.message || 'Unknown error';
}

function Note({ className, children }: { className?: string; children: ReactNode }) {
  return <p className={mergeClassNames('text-muted text-xs', className)}>{children}</p>;
}
