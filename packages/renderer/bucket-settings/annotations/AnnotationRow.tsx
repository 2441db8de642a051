import type { AnnotationEntry } from '@corvane/bridge/bucket-settings/annotations.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { Eye, EyeOff, type LucideIcon, Trash2 } from 'lucide-react';
import { memo, type ReactNode } from 'react';
import { formatDateTime } from '../../text/formatDateTime.ts';
import { formatObjectSize } from '../../text/formatObjectSize.ts';
import { Button, type ButtonProps, ItemName, mergeClassNames } from '../../ui/index.ts';

interface Props {
  entry: AnnotationEntry;
  onToggle: (name: string) => void;
  /** Without it, the annotation cannot be deleted. */
  onDelete: ((name: string) => void) | undefined;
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
    // What is out of sight is not laid out.
    <li className="py-1.5 [contain-intrinsic-height:auto_3rem] [content-visibility:auto]">
      <div className="flex items-center gap-0.5">
        <div className="mr-auto min-w-0">
          <div title={name} className="select-text font-mono text-code">
            <ItemName name={entry.name} />
          </div>
          <div className="text-muted text-xs">{facts.filter(Boolean).join(' · ')}</div>
        </div>
        <RowButton
          what={content ? 'Hide' : 'View'}
          name={name}
          icon={content ? EyeOff : Eye}
          onClick={() => onToggle(entry.name)}
        />
        {onDelete && (
          <RowButton
            what="Delete"
            name={name}
            icon={Trash2}
            className="text-danger"
            onClick={() => onDelete(entry.name)}
          />
        )}
      </div>
      {content && <div className="pt-1.5">{content}</div>}
    </li>
  );
});

interface RowButtonProps extends ButtonProps {
  what: string;
  name: string;
  icon: LucideIcon;
}

/** Has the browser's own tooltip: two thousand of the kit's would take seconds. */
function RowButton({ what, name, icon: Icon, className, ...rest }: RowButtonProps) {
  return (
    <Button
      variant="ghost"
      size="icon"
      aria-label={`${what} ${name}`}
      title={what}
      className={mergeClassNames('size-compact', className)}
      {...rest}
    >
      <Icon />
    </Button>
  );
}
