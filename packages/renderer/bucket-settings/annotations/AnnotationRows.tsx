import type { AnnotationEntry } from '@corvane/bridge/bucket-settings/annotations.ts';
import { useDeferredValue } from 'react';
import { useSteady } from '../../hooks/useSteady.ts';
import { AnnotationContentView } from './AnnotationContentView.tsx';
import { AnnotationRow } from './AnnotationRow.tsx';

interface Props {
  bucketName: string;
  objectKey: string;
  annotations: readonly AnnotationEntry[];
  /** The name of the one whose content is shown. */
  viewed: string | undefined;
  onView: (name: string | undefined) => void;
  /** Without them, nothing can be changed. */
  onEdit: ((entry: AnnotationEntry, payload: string) => void) | undefined;
  onDelete: ((name: string) => void) | undefined;
}

/** An object's annotations, one below the other. */
export function AnnotationRows({
  bucketName,
  objectKey,
  annotations,
  viewed,
  onView,
  onEdit,
  onDelete,
}: Props) {
  // The first ones show at once, while the others of a thousand are still drawn.
  const isComplete = useDeferredValue(true, false);
  const shown = isComplete ? annotations : annotations.slice(0, 30);
  const { toggle, askToDelete } = useSteady({
    toggle: (name: string) => onView(viewed === name ? undefined : name),
    askToDelete: (name: string) => onDelete?.(name),
  });
  return (
    <ul aria-label="Object annotations" className="divide-y divide-line">
      {shown.map((entry) => (
        <AnnotationRow
          key={entry.name}
          entry={entry}
          onToggle={toggle}
          onDelete={onDelete && askToDelete}
          content={
            entry.name === viewed && (
              <AnnotationContentView
                bucketName={bucketName}
                objectKey={objectKey}
                entry={entry}
                onEdit={onEdit && ((payload) => onEdit(entry, payload))}
              />
            )
          }
        />
      ))}
    </ul>
  );
}
