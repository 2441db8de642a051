/*
 * Lists the archive candidates of the shown Browse page and passes the chosen one on to the
 * restore dialog. `GlacierRestorePicker` draws the frame, with a notice in place of the list when
 * `items` is empty. `Candidates` draws just a window of the rows and reports a click through
 * `onChoose`, which ends in `openTool` with a list of that single item. Nothing is filtered or
 * requested here, so the caller has to pass objects that are candidates already.
 */
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { ChevronRight } from 'lucide-react';
import { useId, useRef } from 'react';
import {
  Button,
  Dialog,
  DialogBody,
  DialogDescription,
  DialogTitle,
  ExactName,
  FramedDialogContent,
  FramedDialogFooter,
  FramedDialogHeader,
  InlineNotice,
  ItemName,
  useVirtualRows,
} from '../../ui/index.ts';
import type { ObjectListItem, ToolDialogProps } from '../../window/index.ts';

/**
 * A class that is missing here leaves the line under the name empty. Intelligent-Tiering gets a
 * longer label because the class alone does not tell whether an object is archived.
 */
const archiveClassLabels: Record<string, string> = {
  GLACIER: 'Glacier Flexible Retrieval',
  DEEP_ARCHIVE: 'Glacier Deep Archive',
  INTELLIGENT_TIERING: 'Intelligent-Tiering — archive status checked before restore',
};

type Props = Pick<
  ToolDialogProps,
  'isOpen' | 'onOpenChange' | 'bucketName' | 'currentPath' | 'items' | 'openTool'
>;

/** Finds an archived object in the shown folder, and opens the dialog that restores it. */
export function GlacierRestorePicker(props: Props) {
  const { isOpen, onOpenChange, bucketName, currentPath, items, openTool } = props;
  return (
    <Dialog open={isOpen} onOpenChange={onOpenChange}>
      <FramedDialogContent className="max-w-xl">
        <FramedDialogHeader>
          <DialogTitle>Glacier Restore</DialogTitle>
          <DialogDescription>
            Choose an object from the current Browse page to check its restore status and review retrieval
            options.
          </DialogDescription>
        </FramedDialogHeader>
        <DialogBody className="flex flex-col gap-4">
          <ExactName
            name={`s3://${bucketName}/${currentPath}`}
            className="wrap-anywhere max-h-15 shrink-0 overflow-y-auto"
          />
          <p className="text-muted">
            Restore is for Glacier Flexible Retrieval, Deep Archive, and archived Intelligent-Tiering objects.
            Standard and Glacier Instant Retrieval objects can be downloaded directly.
          </p>
          {items.length > 0 ? (
            <Candidates
              items={items}
              onChoose={(item) => openTool('object-restore', { bucketName, currentPath, items: [item] })}
            />
          ) : (
            <InlineNotice>
              No archive candidates on this Browse page. Open the object's folder or another page, then choose
              Glacier Restore again.
            </InlineNotice>
          )}
          <p className="text-muted text-xs">
            You can also use an object's ⋯ menu → Restore from Glacier. Selecting an object here does not
            submit a restore request.
          </p>
        </DialogBody>
        <FramedDialogFooter>
          <Button variant="outline" onClick={() => onOpenChange(false)}>
            Back to Browse
          </Button>
        </FramedDialogFooter>
      </FramedDialogContent>
    </Dialog>
  );
}

interface CandidatesProps extends Pick<Props, 'items'> {
  /**
   * Takes the whole item, not just its key, because the restore dialog starts from the listed
   * storage class.
   */
  onChoose: (item: ObjectListItem) => void;
}

/**
 * Draws the rows from `rows.start` up to `rows.end`, while the paddings of the list stand in for
 * the others and keep the scroll height. An index within the slice is therefore not the place in
 * the list: with a start of 20, the row at index 3 is item 23, and its description gets an id
 * ending in "-23".
 */
function Candidates({ items, onChoose }: CandidatesProps) {
  const scrollRef = useRef<HTMLDivElement>(null);
  const listRef = useRef<HTMLUListElement>(null);
  // Keeps the ids of the descriptions apart from others on the page; `aria-describedby` needs them
  // to tie each button to its storage class.
  const id = useId();
  // The height is an estimate to begin with; the first drawn row is handed to `measureRow`.
  const rows = useVirtualRows({
    count: items.length,
    estimatedRowHeight: 49,
    enabled: true,
    scrollRef,
    listRef,
  });
  // Each `li` has to stay `relative`: the button's overlay fills the nearest positioned ancestor,
  // and without this it would reach beyond its own row and catch clicks meant for others.
  return (
    <div ref={scrollRef} className="max-h-72 min-h-24 overflow-y-auto rounded-md border border-line">
      <ul ref={listRef} style={{ paddingTop: rows.paddingTop, paddingBottom: rows.paddingBottom }}>
        {items.slice(rows.start, rows.end).map((item, index) => (
          <li
            key={item.key}
            ref={index === 0 ? rows.measureRow : undefined}
            className="relative flex items-center gap-2 border-line px-3 py-1.5 transition-colors not-last:border-b hover:bg-hover"
          >
            <div className="min-w-0 flex-1">
              <button
                type="button"
                aria-label={`Review restore for ${visibleName(item.key)}`}
                aria-describedby={`${id}-${rows.start + index}`}
                title={visibleName(item.key)}
                onClick={() => onChoose(item)}
                // The button covers its row.
                className="block w-full text-left outline-none after:absolute after:inset-0 after:rounded-md focus-visible:after:outline-2 focus-visible:after:outline-accent focus-visible:after:-outline-offset-2"
              >
                <ItemName name={item.displayName} />
              </button>
              <p id={`${id}-${rows.start + index}`} className="text-muted text-xs">
                {archiveClassLabels[item.storageClass!]}
              </p>
            </div>
            <ChevronRight aria-hidden className="size-4 shrink-0 text-muted" />
          </li>
        ))}
      </ul>
    </div>
  );
}
