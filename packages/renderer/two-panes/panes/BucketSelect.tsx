/*
 * Offers the buckets that could be listed, preceded by those open in either pane that the list
 * lacks. A choice goes to the caller through onChoose, and the value shown is read back from the
 * pane's state. When nothing is listed, a label in the menu says why.
 */
import { visibleName, visibleText } from '@corvane/bridge/visibleText.ts';
import {
  Select,
  SelectContent,
  SelectGroup,
  SelectItem,
  SelectLabel,
  SelectTrigger,
  SelectValue,
} from '../../ui/index.ts';
import type { Side, TwoPanes } from '../paneState.ts';
import type { Buckets } from './useBuckets.ts';

interface Props {
  side: Side;
  panes: TwoPanes;
  buckets: Buckets;
  onChoose: (bucket: string) => void;
}

/** Chooses the bucket of a pane. */
export function BucketSelect({ side, panes, buckets, onChoose }: Props) {
  // The data is read only after a first listing has succeeded; until then the list counts as
  // empty.
  const listed = buckets.isPending || buckets.isLoadingError ? [] : buckets.data;
  // Panes without a bucket hold an empty name, which is dropped here. With "x" and "a" open and
  // "a", "b" listed, the menu offers x, a, b, without a second "a".
  const shown = [panes.left.bucket, panes.right.bucket].filter(Boolean);
  // Also those that the user may open, but not find in a list.
  const names = [...new Set(shown).difference(new Set(listed)), ...listed];
  return (
    <Select
      value={panes[side].bucket}
      onValueChange={onChoose}
      onOpenChange={(isOpen) => {
        // Opening the menu again is how a failed first listing is retried from here.
        if (isOpen && buckets.isLoadingError) void buckets.refetch();
      }}
    >
      <SelectTrigger aria-label={`Select bucket for ${side} pane`} className="min-w-0 flex-1">
        <SelectValue placeholder="Select bucket" />
      </SelectTrigger>
      <SelectContent>
        <SelectGroup>
          {names.map((name) => (
            <SelectItem key={name} value={name}>
              {visibleName(name)}
            </SelectItem>
          ))}
          {listed.length === 0 && <SelectLabel className="max-w-96">{whyNone(buckets)}</SelectLabel>}
        </SelectGroup>
      </SelectContent>
    </Select>
  );
}

function whyNone(buckets: Buckets): string {
  // Asked before the error, so that a retry reads as listing and not as the failure it is trying
  // to get past.
  if (buckets.isFetching) return 'Listing the buckets…';
  return buckets.isLoadingError
    ? `The buckets could not be listed: ${visibleText(buckets.error.message)}`
    : 'No buckets';
}
