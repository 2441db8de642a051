import { MAX_TAGS_PER_OBJECT, type Tag } from '@corvane/bridge/bucket-settings/tags.ts';
import { Plus, Tags } from 'lucide-react';
import { useRef } from 'react';
import { ProviderGated } from '../../connections/index.ts';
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
  InlineNotice,
  PageState,
} from '../../ui/index.ts';
import { useReadOnlyProfileGuard } from '../../workbench/index.ts';
import { PairRows } from '../PairRows.tsx';
import { ReadFailure } from '../ReadFailure.tsx';
import { useKeptEdits } from '../useKeptEdits.ts';
import { useObjectTagging } from './useObjectTagging.ts';
import { type TagDraft, useSaveObjectTags } from './useSaveObjectTags.ts';

interface Props {
  isOpen: boolean;
  onOpenChange: (open: boolean) => void;
  bucketName: string;
  objectKey: string;
}

/** Shows and changes the tags of an object. What was typed is there again when it is opened anew. */
export function ObjectTagsDialog({ isOpen, onOpenChange, bucketName, objectKey }: Props) {
  const object = { bucketName, key: objectKey };
  const reading = useObjectTagging(object);
  const [draft, setDraft] = useKeptEdits<TagDraft>('tags', object);
  const saving = useSaveObjectTags(object);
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
            tags={reading.data}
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
  /** As they are stored. */
  tags: readonly Tag[];
  draft: TagDraft | undefined;
  onDraft: (draft: TagDraft | undefined) => void;
  saving: ReturnType<typeof useSaveObjectTags>;
  onClose: () => void;
}

function TagForm({ tags, draft, onDraft, saving, onClose }: TagFormProps) {
  const { save, isPending, problem, clearProblem } = saving;
  const isReadOnly = useReadOnlyProfileGuard();
  const addButton = useRef<HTMLButtonElement>(null);
  const rows = draft?.rows ?? tags;
  const change = (rows: Tag[]) => {
    clearProblem();
    onDraft({ seen: draft?.seen ?? tags, rows });
  };
  const discard = () => {
    clearProblem();
    onDraft(undefined);
  };
  return (
    <form
      className="contents"
      onSubmit={(event) => {
        event.preventDefault();
        if (draft) void save(draft, discard);
      }}
    >
      <DialogBody className="flex flex-col gap-3">
        {isReadOnly && (
          <InlineNotice variant="warning" title="Read-only profile: tag editing is disabled.">
            Unlock it in Operate → Guardrails to edit tags.
          </InlineNotice>
        )}
        <div className="flex items-center justify-between">
          <h3 className="font-medium">
            Tags ({rows.length}/{MAX_TAGS_PER_OBJECT})
          </h3>
          <Button
            ref={addButton}
            variant="outline"
            size="sm"
            disabled={rows.length >= MAX_TAGS_PER_OBJECT || isPending || isReadOnly}
            onClick={() => change([...rows, { key: '', value: '' }])}
          >
            <Plus aria-hidden />
            Add
          </Button>
        </div>
        {rows.length ? (
          <PairRows
            name="Tag"
            rows={rows}
            onChange={change}
            onEmptied={() => addButton.current?.focus()}
            isFixed={isPending || isReadOnly}
          />
        ) : (
          <PageState
            variant="empty"
            icon={<Tags />}
            title="No tags on this object"
            description="Add up to 10 key/value tags."
          />
        )}
        {problem && <InlineNotice variant="danger">{problem}</InlineNotice>}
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
