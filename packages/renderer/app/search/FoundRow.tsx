/*
 * Draws the two kinds of line in the search results: a bucket's heading with the number of its
 * objects, and a button for one object. Neither holds state; the highlight and the action come
 * from the parent.
 */
import type { FoundObject } from '@corvane/bridge/objects/bucketSearch.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { File } from 'lucide-react';
import { Badge, BucketIcon, KeyName } from '../../ui/index.ts';
import { formatDay, formatSize } from './formatFound.ts';
import { maxResultsPerBucket } from './useKeySearch.ts';

/** What the rows of the results' panel have in common; `aria-current` marks the one that Enter runs. */
export const panelRow =
  'flex h-8 w-full items-center gap-2 rounded-md px-2 text-left hover:bg-hover aria-[current]:bg-selected';

const column = 'min-w-16 shrink-0 text-right text-2xs text-muted tabular-nums';

/** The heading of a bucket's objects. */
export function FoundBucket({ name, count }: { name: string; count: number }) {
  // A count of 50 equals the limit sent with the search, so the badge reads "first 50": the bucket
  // may hold more. A count of 49 is shown as it is.
  return (
    <h3 className="flex h-8 items-center gap-2 px-2 font-medium text-muted text-xs">
      <BucketIcon aria-hidden className="size-4 shrink-0" />
      <span className="truncate">{visibleName(name)}</span>
      <Badge variant="secondary">{count === maxResultsPerBucket ? `first ${count}` : count}</Badge>
    </h3>
  );
}

interface FoundRowProps {
  id: string;
  object: FoundObject;
  /**
   * When false, the button gets `undefined` and no attribute at all, since `aria-current="false"`
   * would still match the `aria-[current]` style.
   */
  isHighlighted: boolean;
  onOpen: () => void;
}

/** An object that was found. */
export function FoundRow({ id, object, isHighlighted, onOpen }: FoundRowProps) {
  const { bucketName, key, size, lastModified } = object;
  return (
    <button
      type="button"
      id={id}
      title={visibleName(`${bucketName}/${key}`)}
      aria-current={isHighlighted || undefined}
      onClick={onOpen}
      className={panelRow}
    >
      <File aria-hidden className="size-4 shrink-0 text-muted" />
      <span className="flex min-w-0 flex-1 font-mono text-xs">
        <KeyName name={key} />
      </span>
      <span className={column}>{formatSize(size)}</span>
      <span className={column}>{formatDay(lastModified)}</span>
    </button>
  );
}
