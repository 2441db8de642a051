import { MAX_TAGS_PER_OBJECT, type Tag } from '@corvane/bridge/bucket-settings/tags.ts';
import { Pencil, Plus } from 'lucide-react';
import { type ReactNode, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { useCapabilityGate } from '../../connections/index.ts';
import {
  Button,
  closeByEscape,
  ExactName,
  FieldHint,
  IconButton,
  Section,
  Skeleton,
} from '../../ui/index.ts';
import { useReadOnlyProfileGuard } from '../../workbench/index.ts';
import { PairRows } from '../PairRows.tsx';
import { useObjectTagging } from './useObjectTagging.ts';
import { type TagDraft, useSaveObjectTags } from './useSaveObjectTags.ts';

interface Props {
  bucketName: string;
  objectKey: string;
  onOpenTaggingModal: () => void;
}

/** An object's tags in the Inspector, where they can be changed in place. Mount it anew for each object. */
export function InlineTagEditor(props: Props) {
  const { state, reason } = useCapabilityGate('tagging');
  if (state !== 'blocked') return <ObjectTags {...props} />;
  return (
    <Section title="Tags">
      <p className="text-muted text-xs">{reason}</p>
    </Section>
  );
}

function ObjectTags({ bucketName, objectKey, onOpenTaggingModal }: Props) {
  const object = { bucketName, key: objectKey };
  const reading = useObjectTagging(object);
  const isReadOnly = useReadOnlyProfileGuard();
  const [draft, setDraft] = useState<TagDraft>();
  const editButton = useRef<HTMLButtonElement>(null);
  const tags = reading.isPending || reading.isLoadingError ? undefined : reading.data;

  const edit = () => {
    if (tags) setDraft({ seen: tags, rows: tags.length ? tags : [{ key: '', value: '' }] });
  };
  const stopEditing = () => {
    flushSync(() => setDraft(undefined));
    editButton.current?.focus();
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
                  ? 'This profile is read-only. Unlock it in Operate → Guardrails to edit tags.'
                  : 'Edit tags inline'
              }
              compact
              disabled={!tags || isReadOnly}
              onClick={edit}
            >
              <Pencil aria-hidden />
            </IconButton>
          )}
          <Button variant="ghost" size="sm" onClick={onOpenTaggingModal}>
            Edit
          </Button>
        </>
      }
    >
      {draft ? (
        <TagEditing object={object} draft={draft} onDraft={setDraft} onDone={stopEditing} />
      ) : (
        <>
          {isReadOnly && <Note>Read-only profile: tag editing is disabled.</Note>}
          {reading.isLoadingError ? (
            <div className="flex flex-col items-start gap-1">
              <FieldHint variant="error">
                Couldn’t load tags: {reading.error.message || 'Unknown error'}
              </FieldHint>
              <Button
                variant="link"
                className="text-xs"
                loading={reading.isFetching}
                onClick={() => reading.refetch()}
              >
                Try again
              </Button>
            </div>
          ) : (
            <TagList tags={tags} />
          )}
        </>
      )}
    </Section>
  );
}

const Note = ({ children }: { children: ReactNode }) => <p className="text-muted text-xs">{children}</p>;

/** None until they are known. */
function TagList({ tags }: { tags: readonly Tag[] | undefined }) {
  return (
    <>
      <p role="status" className="sr-only">
        {describeLoaded(tags)}
      </p>
      {!tags && <Skeleton className="w-2/3" />}
      {tags?.length === 0 && <Note>No tags on this object.</Note>}
      {!!tags?.length && (
        <ul className="flex flex-wrap gap-1.5">
          {tags.map(({ key, value }) => (
            <li
              key={key}
              className="wrap-anywhere min-w-0 rounded-sm border border-line-strong px-1.5 py-0.5"
            >
              <ExactName name={`${key}=${value}`} className="text-xs" />
            </li>
          ))}
        </ul>
      )}
    </>
  );
}

function describeLoaded(tags: readonly Tag[] | undefined): string {
  if (!tags) return 'Loading object tags…';
  if (!tags.length) return 'No tags on this object.';
  return tags.length === 1 ? '1 tag loaded.' : `${tags.length} tags loaded.`;
}

interface TagEditingProps {
  object: { bucketName: string; key: string };
  draft: TagDraft;
  onDraft: (draft: TagDraft) => void;
  onDone: () => void;
}

function TagEditing({ object, draft, onDraft, onDone }: TagEditingProps) {
  const { save, isPending, problem, clearProblem } = useSaveObjectTags(object);
  const addButton = useRef<HTMLButtonElement>(null);
  const { rows } = draft;
  const change = (rows: readonly Tag[]) => {
    clearProblem();
    onDraft({ ...draft, rows });
  };
  return (
    <form
      aria-label="Edit object tags"
      className="flex flex-col gap-2"
      onSubmit={(event) => {
        event.preventDefault();
        void save(draft, onDone);
      }}
      onKeyDown={closeByEscape(() => !isPending && onDone())}
    >
      <PairRows
        name="Tag"
        rows={rows}
        onChange={change}
        onEmptied={() => addButton.current?.focus()}
        isFixed={isPending}
      />
      {problem && <FieldHint variant="error">{problem}</FieldHint>}
      <div className="flex flex-wrap items-center gap-1.5">
        <Button
          ref={addButton}
          variant="ghost"
          size="sm"
          className="-ml-1 mr-auto px-1"
          disabled={rows.length >= MAX_TAGS_PER_OBJECT || isPending}
          onClick={() => change([...rows, { key: '', value: '' }])}
        >
          <Plus aria-hidden />
          Add tag
        </Button>
        <Button variant="outline" size="sm" disabled={isPending} onClick={onDone}>
          Cancel
        </Button>
        <Button type="submit" size="sm" loading={isPending}>
          Save tags
        </Button>
      </div>
    </form>
  );
}
