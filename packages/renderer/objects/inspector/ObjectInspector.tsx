/*
 * Lays out the inspector pane as a fixed header above a scrolling body. The isSelection flag
 * chooses the title and the body: a summary of the checked items, or the one inspected object.
 * With neither a selection nor an item the body stays empty and there is no refresh button. The
 * props not named here travel on to the chosen body through rest.
 */
import { RefreshCw, X } from 'lucide-react';
import { IconButton, mergeClassNames } from '../../ui/index.ts';
import { InspectedObject } from './InspectedObject.tsx';
import type { InspectorPaneProps } from './inspectorPaneProps.ts';
import { SelectionSummary } from './SelectionSummary.tsx';
import { useObjectRefresh } from './useObjectRefresh.ts';

interface Props extends InspectorPaneProps {
  /** Several files are checked. */
  isSelection: boolean;
}

/** What is known of the object or of what is checked, and what can be done with that. */
export function ObjectInspector({
  item,
  selectedItems,
  isSelection,
  onClose,
  onClearSelection,
  ...rest
}: Props) {
  // Read from rest and not among the parameters above, so that it stays in rest and still reaches
  // the body with the spread.
  const { bucketName } = rest;
  return (
    <>
      <header className="box-content flex h-12 shrink-0 items-center border-line border-b px-4">
        <h2 className="mr-auto font-semibold">{isSelection ? 'Selection' : 'Object'}</h2>
        {!isSelection && item && <RefreshButton bucketName={bucketName} objectKey={item.key} />}
        <IconButton label="Close inspector" compact className="-mr-1.5 text-muted" onClick={onClose}>
          <X aria-hidden />
        </IconButton>
      </header>
      <div className="relative min-h-0 flex-1 scroll-pt-32 overflow-y-auto pr-2 pl-4 [container-type:size] [scrollbar-gutter:stable]">
        {isSelection ? (
          <SelectionSummary items={selectedItems} onClear={onClearSelection} {...rest} />
        ) : (
          item && <InspectedObject key={bucketName} item={item} {...rest} />
        )}
      </div>
    </>
  );
}

function RefreshButton({ bucketName, objectKey }: { bucketName: string; objectKey: string }) {
  // Refreshing invalidates the cached queries of this bucket and key, and the sections read them
  // again. The icon spins while one of them is being fetched, even if this button did not start
  // it.
  const { refresh, isReading } = useObjectRefresh({ bucketName, key: objectKey });
  return (
    <IconButton label="Refresh" compact className="text-muted" onClick={refresh}>
      <RefreshCw aria-hidden className={mergeClassNames(isReading && 'animate-spin')} />
    </IconButton>
  );
}
