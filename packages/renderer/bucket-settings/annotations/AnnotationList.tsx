/*
 * Shows the annotations of one S3 object and holds the state of what the user does with them. The
 * loaded list comes in as a prop, and everything drawn is derived from it: the notices, the rows
 * and whether another annotation may be added. Rows report back which annotation to view, edit or
 * delete; the last two open a dialog whose state lives here. A saved annotation becomes the viewed
 * one.
 */
import {
  type AnnotationEntry,
  MAX_ANNOTATIONS_PER_OBJECT,
} from '@corvane/bridge/bucket-settings/annotations.ts';
import { Database, Plus } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { Button, InlineNotice, NoticeButton, Skeleton } from '../../ui/index.ts';
import { useReadOnlyProfileGuard } from '../../workbench/index.ts';
import { AnnotationEditorDialog } from './AnnotationEditorDialog.tsx';
import { AnnotationRows } from './AnnotationRows.tsx';
import type { ReadAnnotation } from './annotationDraft.ts';
import { DeleteAnnotationDialog } from './DeleteAnnotationDialog.tsx';
import { useAnnotationQuery } from './useAnnotationQuery.ts';
import type { useObjectAnnotations } from './useAnnotations.ts';

interface Props {
  bucketName: string;
  objectKey: string;
  objectETag: string | undefined;
  /**
   * The whole query result, not just its data, since loading, failure, retry and refetch are all
   * handled here.
   */
  list: ReturnType<typeof useObjectAnnotations>;
  /** Opens Athena with this query. */
  onQuery: (query: string) => void;
}

/**
 * One shared array, so that the rows and the editor do not get a new empty list with each render
 * before anything is loaded.
 */
const none: AnnotationEntry[] = [];

/** An object's annotations, and what can be done with them. Mount it anew for each object. */
export function AnnotationList({ bucketName, objectKey, objectETag, list, onQuery }: Props) {
  const object = { bucketName, objectKey, objectETag };
  const isReadOnly = useReadOnlyProfileGuard();
  // Only a first load that failed counts as not loaded. When a later refetch fails, the error
  // notice appears above the rows, which stay usable.
  const isLoaded = !list.isPending && !list.isLoadingError;
  const annotations = isLoaded ? list.data.annotations : none;
  // Before loading this is false, as the list is then empty; the Add button is held back by
  // isLoaded instead.
  const isFull = annotations.length >= MAX_ANNOTATIONS_PER_OBJECT;
  const { run: query, isPending: isPreparing } = useAnnotationQuery({ bucketName, key: objectKey }, onQuery);
  // The name of the one annotation whose content is unfolded, if any. A name, not an entry, so it
  // still fits after a refetch brings new entries.
  const [viewed, setViewed] = useState<string>();
  /** Each opening of a dialog is a new one, and what it shows stays while it fades. */
  const [editor, setEditor] = useState<{ isOpen: boolean; opening: number; edited?: ReadAnnotation }>();
  // Closing sets only isOpen to false and keeps the name, so the dialog's question does not lose
  // it.
  const [deletion, setDeletion] = useState<{ isOpen: boolean; name: string }>();

  // Counts openings from 1 and uses the number as the dialog's key, so a second opening mounts a
  // fresh editor. The state is built anew, not spread from the last one: adding after an edit must
  // not carry the old annotation along.
  const openEditor = (edited?: ReadAnnotation) =>
    setEditor((last) => ({ isOpen: true, opening: (last?.opening ?? 0) + 1, ...(edited && { edited }) }));

  // Another object under this key has annotations of its own.
  const lastETag = useRef(objectETag);
  const { refetch } = list;
  // Going from no ETag to "1" fetches nothing, since that is only the first one known. From "1" to
  // "2" fetches again. A gap in between changes nothing: an undefined ETag returns early and
  // leaves "1" to compare with.
  useEffect(() => {
    if (!objectETag) return;
    if (lastETag.current && lastETag.current !== objectETag) void refetch();
    lastETag.current = objectETag;
  }, [objectETag, refetch]);

  return (
    <div className="grid grid-cols-1 gap-2">
      <div className="flex flex-wrap gap-1.5">
        {!isReadOnly && (
          <Button
            variant="outline"
            size="sm"
            // Nobody knows which names are taken before they are listed.
            disabled={!isLoaded || isFull}
            title={isFull ? 'An object can have 1,000 annotations at most.' : undefined}
            onClick={() => openEditor()}
          >
            <Plus />
            Add annotation
          </Button>
        )}
        <Button
          variant="outline"
          size="sm"
          loading={isPreparing}
          loadingText="Preparing…"
          onClick={query}
          className="max-w-full"
        >
          <Database />
          <span className="truncate">Query annotations in Athena</span>
        </Button>
      </div>
      {isReadOnly && (
        <p className="text-muted text-xs">This profile is read-only: annotations cannot be changed.</p>
      )}
      {list.isPending && (
        <div role="status">
          <span className="sr-only">Loading annotations…</span>
          <Skeleton />
        </div>
      )}
      {list.isError && (
        <InlineNotice variant="danger" title="Couldn't list annotations">
          {list.error.message}
          <NoticeButton loading={list.isFetching} onClick={() => refetch()}>
            Retry
          </NoticeButton>
        </InlineNotice>
      )}
      {isLoaded && annotations.length === 0 && (
        <p className="text-muted text-xs">
          No annotations yet. Annotations hold up to 1 MiB of JSON, YAML, XML or text each and can change
          without rewriting the object.
        </p>
      )}
      {isLoaded && list.data.truncated && (
        <p className="text-muted text-xs">Showing the first 1,000 annotations.</p>
      )}
      {annotations.length > 0 && (
        <AnnotationRows
          bucketName={bucketName}
          objectKey={objectKey}
          annotations={annotations}
          viewed={viewed}
          onView={setViewed}
          onEdit={isReadOnly ? undefined : (entry, payload) => openEditor({ entry, payload })}
          onDelete={isReadOnly ? undefined : (name) => setDeletion({ isOpen: true, name })}
        />
      )}
      {editor && (
        <AnnotationEditorDialog
          key={editor.opening}
          {...object}
          annotations={annotations}
          edited={editor.edited}
          isOpen={editor.isOpen}
          onClose={() => setEditor({ ...editor, isOpen: false })}
          onSaved={setViewed}
        />
      )}
      {deletion && (
        <DeleteAnnotationDialog
          {...object}
          {...deletion}
          onClose={() => setDeletion({ ...deletion, isOpen: false })}
        />
      )}
    </div>
  );
}
