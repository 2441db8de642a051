import { File, Folder } from 'lucide-react';
import { useRef } from 'react';
import { ExactName, useVirtualRows } from '../../ui/index.ts';
import type { ObjectListItem } from './objectListItem.ts';

interface Props {
  /** What becomes of them, as in "To be deleted". */
  label: string;
  bucketName: string;
  /** All of one folder. */
  items: readonly Pick<ObjectListItem, 'key' | 'displayName' | 'isFolder'>[];
}

/**
 * Names what a tool works on, under the folder that it is in. Of any number only those in sight are drawn. A single one
 * shows whole, however long its name is.
 */
export function ToolItems({ label, bucketName, items }: Props) {
  const scrollRef = useRef<HTMLDivElement>(null);
  const listRef = useRef<HTMLUListElement>(null);
  const rows = useVirtualRows({
    count: items.length,
    estimatedRowHeight: 28,
    enabled: true,
    scrollRef,
    listRef,
  });
  const isSingle = items.length === 1;
  return (
    <div className="min-w-0 rounded-md border border-line bg-canvas">
      <p className="wrap-anywhere border-line border-b px-3 py-2 text-muted">
        <ExactName
          name={`${bucketName}/${folderOfItems(items)}`}
          className="block max-h-15 overflow-y-auto"
        />
      </p>
      <div ref={scrollRef} className="max-h-56 overflow-auto py-1.5">
        <ul
          ref={listRef}
          aria-label={label}
          className={isSingle ? 'wrap-anywhere' : 'w-max min-w-full'}
          style={{ paddingTop: rows.paddingTop, paddingBottom: rows.paddingBottom }}
        >
          {items.slice(rows.start, rows.end).map(({ key, displayName, isFolder }) => (
            <li key={key} className="flex gap-2 px-3 py-1">
              {isFolder ? <Folder aria-hidden className={icon} /> : <File aria-hidden className={icon} />}
              <ExactName name={displayName} {...(!isSingle && { className: 'whitespace-pre' })} />
            </li>
          ))}
        </ul>
      </div>
    </div>
  );
}

const icon = 'mt-0.5 size-4 shrink-0 text-muted';

function folderOfItems([first]: Props['items']): string {
  return first ? first.key.slice(0, first.key.length - first.displayName.length) : '';
}
