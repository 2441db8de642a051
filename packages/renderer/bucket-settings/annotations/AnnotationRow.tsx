import type { AnnotationEntry } from '@corvane/bridge/bucket-settings/annotations.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { Eye, EyeOff, Trash2 } from 'lucide-react';
import { memo, type ReactNode } from 'react';
import { formatDateTime } from '../../formatDateTime.ts';
import { formatObjectSize } from '../../formatObjectSize.ts';
import { IconButton, ItemName } from '../../ui/index.ts';

interface Props {
  entry: AnnotationEntry;
  onToggle: (entry: AnnotationEntry) => void;
  /** Without it, the annotation cannot be deleted. */
  onDelete: ((entry: AnnotationEntry) => void) | undefined;
  /** What it says, while that is shown. */
  content: ReactNode;
}

/** One annotation of the list. Of a thousand, only those that change are drawn again. */
export const AnnotationRow = memo(function AnnotationRow({ entry, onToggle, onDelete, content }: Props) {
  const name = visibleName(entry.name);
  const facts = [
    formatObjectSize(entry.size),
    entry.lastModified && formatDateTime(entry.lastModified),
    entry.replicationStatus?.toLowerCase(),
  ];
  return (
    <li className="py-1.5">
      <div className="flex items-center gap-0.5">
        <div className="mr-auto min-w-0">
          <div title={name} className="select-text font-mono text-code">
            <ItemName name={entry.name} />
          </div>
          <div className="truncate text-muted text-xs">{facts.filter(Boolean).join(' · ')}</div>
        </div>
        <IconButton
          label={`${content ? 'Hide' : 'View'} ${name}`}
          title={content ? 'Hide' : 'View'}
          compact
          onClick={() => onToggle(entry)}
        >
          {content ? <EyeOff /> : <Eye />}
        </IconButton>
        {onDelete && (
          <IconButton
            label={`Delete ${name}`}
            title="Delete"
            compact
            className="text-danger"
            onClick={() => onDelete(entry)}
          >
            <Trash2 />
          </IconButton>
        )}
      </div>
      {content && <div className="pt-1.5">{content}</div>}
    </li>
  );
});
