import { MousePointerClick, X } from 'lucide-react';
import { closeByEscape, IconButton, PageState } from '../../ui/index.ts';
import type { ObjectListItem, OpenTool } from '../../window/index.ts';
import { InspectedObject } from './InspectedObject.tsx';
import { SelectionSummary } from './SelectionSummary.tsx';

export interface InspectorPaneProps {
  bucketName: string;
  /** The object that is looked at. */
  item: ObjectListItem | undefined;
  /** What is checked in the list; two or more are summed up in place of the one object. */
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
  const isSelection = selectedItems.length > 1;
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: Escape closes it from each of its controls
    <div
      // Gets the focus when what had it is gone with the object.
      tabIndex={-1}
      className="-outline-offset-2 flex h-full flex-col"
      onKeyDown={closeByEscape(onClose)}
    >
      <header className="flex h-12 shrink-0 items-center gap-2 border-line border-b px-4">
        <h2 className="mr-auto font-semibold">{isSelection ? 'Selection' : item ? 'Object' : 'Inspector'}</h2>
        <IconButton label="Close inspector" compact className="-mr-1.5 text-muted" onClick={onClose}>
          <X aria-hidden />
        </IconButton>
      </header>
      <div className="min-h-0 flex-1 overflow-y-auto px-4">
        {isSelection ? (
          <SelectionSummary items={selectedItems} onClear={onClearSelection} {...rest} />
        ) : item ? (
          <InspectedObject item={item} {...rest} />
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
