/*
 * Reads the content of one annotation and shows it in a read-only code editor, with a badge for
 * its format. The outer component deals with the read: a placeholder while it is pending, a notice
 * with a retry when it failed, and the content after that. The inner one lays the payload out for
 * display. When editing is allowed, the caller gets the payload and opens its own editor.
 */
import type { AnnotationEntry } from '@corvane/bridge/bucket-settings/annotations.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { Suspense, useMemo } from 'react';
import { Badge, Button, InlineNotice, LazyCodeEditor, NoticeButton, Skeleton } from '../../ui/index.ts';
import { formatAnnotationContent } from './annotationFormat.ts';
import { useObjectAnnotation } from './useAnnotations.ts';

interface Props {
  bucketName: string;
  objectKey: string;
  entry: AnnotationEntry;
  /** Without it, the content is only shown. */
  onEdit?: ((payload: string) => void) | undefined;
}

/** What an annotation says. */
export function AnnotationContentView({ bucketName, objectKey, entry, onEdit }: Props) {
  const annotation = useObjectAnnotation({ bucketName, key: objectKey }, entry);
  if (annotation.isPending) return <Loading />;
  // Covers a first read that failed. Past this point there is a payload to show.
  if (annotation.isLoadingError)
    return (
      <InlineNotice variant="danger" title="Couldn't load annotation">
        {annotation.error.message}
        <NoticeButton loading={annotation.isFetching} onClick={() => annotation.refetch()}>
          Retry
        </NoticeButton>
      </InlineNotice>
    );
  const { payload } = annotation.data;
  // Hands over the payload as it was read, not the text laid out for display, so that editing
  // starts from what is really stored.
  return <Content name={entry.name} payload={payload} onEdit={onEdit && (() => onEdit(payload))} />;
}

interface ContentProps {
  name: string;
  payload: string;
  onEdit: (() => void) | undefined;
}

function Content({ name, payload, onEdit }: ContentProps) {
  // Formatting is repeated only when the payload changes. The hook lives in this component because
  // the outer one returns early, and hooks must not come after that.
  const { format, text } = useMemo(() => formatAnnotationContent(payload), [payload]);
  return (
    <div className="grid grid-cols-1 gap-1.5">
      <div className="flex min-h-compact items-center justify-between">
        <Badge variant="outline" className="uppercase">
          {format}
        </Badge>
        {onEdit && (
          <Button variant="outline" size="sm" onClick={onEdit}>
            Edit
          </Button>
        )}
      </div>
      <Suspense fallback={<Loading />}>
        <LazyCodeEditor
          aria-label={`Content of annotation ${visibleName(name)}`}
          readOnly
          value={text}
          language={format === 'json' ? 'json' : undefined}
          maxHeight="16rem"
          className="overflow-hidden rounded-md border border-line text-ink"
        />
      </Suspense>
    </div>
  );
}

/**
 * Used twice in a row: while the annotation is read, and then while the code editor itself is
 * loaded.
 */
function Loading() {
  return (
    <div role="status">
      <span className="sr-only">Loading annotation…</span>
      <Skeleton className="h-16" />
    </div>
  );
}
