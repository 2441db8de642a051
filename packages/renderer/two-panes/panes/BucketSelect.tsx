import { visibleName } from '@corvane/bridge/visibleText.ts';
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from '../../ui/index.ts';
import type { Side } from '../paneState.ts';
import type { Buckets } from './useBuckets.ts';

interface Props {
  side: Side;
  /** Empty until one is chosen. */
  bucket: string;
  buckets: Buckets;
  onChoose: (bucket: string) => void;
}

/** Chooses the bucket of a pane. */
export function BucketSelect({ side, bucket, buckets, onChoose }: Props) {
  const listed = buckets.isPending || buckets.isLoadingError ? [] : buckets.data;
  // Also one that the user may open, but not find in a list.
  const names = bucket && !listed.includes(bucket) ? [bucket, ...listed] : listed;
  return (
    <Select value={bucket} onValueChange={onChoose}>
      <SelectTrigger aria-label={`Select bucket for ${side} pane`} className="min-w-0 flex-1">
        <SelectValue placeholder="Select bucket" />
      </SelectTrigger>
      <SelectContent>
        {names.map((name) => (
          <SelectItem key={name} value={name}>
            {visibleName(name)}
          </SelectItem>
        ))}
      </SelectContent>
    </Select>
  );
}
