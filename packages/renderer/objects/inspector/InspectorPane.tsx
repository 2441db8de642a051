import { Folder, MousePointerClick, RefreshCw, X } from 'lucide-react';
import { closeByEscape, ExactName, IconButton, mergeClassNames, PageState } from '../../ui/index.ts';
import type { ObjectListItem, OpenTool } from '../../window/index.ts';
import { InspectedObject } from './InspectedObject.tsx';
import { SelectionSummary } from './SelectionSummary.tsx';
import { useObjectRefresh } from './useObjectRefresh.ts';

export interface InspectorPaneProps {
  bucketName: string;
  /** The object that is looked at. */
  item: ObjectListItem | undefined;
  /** What is checked in the list; two or more files are summed up in place of the one object. */
  selectedItems: readonly ObjectListItem[];
  onClose: () => void;
  openTool: OpenTool;
  onClearSelection: () => void;
}

/** What is known of an object, and what can be done with it, beside the list. */
export function InspectorPane({
  item,
  selectedItems,
  onClose,
  onClearSelection,
  ...rest
}: InspectorPaneProps) {
  const isSelection = selectedItems.filter(({ isFolder }) => !isFolder).length > 1;
  const { bucketName } = rest;
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: Escape closes it from each of its controls
    <div
      // Gets the focus when what had it is gone with the object.
      tabIndex={-1}
      className="-outline-offset-2 flex h-full flex-col"
      onKeyDown={closeByEscape(onClose)}
    >
      <header className="flex h-12 shrink-0 items-center border-line border-b px-4">
        <h2 className="mr-auto font-semibold">{isSelection ? 'Selection' : item ? 'Object' : 'Inspector'}</h2>
        {!isSelection && item && !item.isFolder && (
          <RefreshButton bucketName={bucketName} objectKey={item.key} />
        )}
        <IconButton label="Close inspector" compact className="-mr-1.5 text-muted" onClick={onClose}>
          <X aria-hidden />
        </IconButton>
      </header>
      <div className="relative min-h-0 flex-1 overflow-y-auto pr-2 pl-4 [scrollbar-gutter:stable]">
        {isSelection ? (
          <SelectionSummary items={selectedItems} onClear={onClearSelection} {...rest} />
        ) : item?.isFolder ? (
          <PageState
            variant="empty"
            icon={<Folder />}
            title={<ExactName name={item.displayName} className="font-sans text-base" />}
            description="A folder is the beginning that its objects' names have in common. It has no metadata and no tags of its own."
            className="h-full"
          />
        ) : item ? (
          <InspectedObject key={bucketName} item={item} {...rest} />
        ) : (
          <PageState
            variant="empty"
            icon={<MousePointerClick />}
            title="No object selected"
            description="Click an object in the list to see what it is. Check several to sum them up."
            className="h-full"
          />
        )}
      </div>
    </div>
  );
}

function RefreshButton({ bucketName, objectKey }: { bucketName: string; objectKey: string }) {
  const { refresh, isReading } = useObjectRefresh({ bucketName, key: objectKey });
  return (
    <IconButton label="Refresh" compact className="text-muted" onClick={refresh}>
      <RefreshCw aria-hidden className={mergeClassNames(isReading && 'animate-spin')} />
    </IconButton>
  );
}
