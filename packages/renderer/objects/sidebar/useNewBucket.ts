import { useEffect, useEffectEvent, useRef } from 'react';

/** Shows the bucket that has come to the list alone: one that was just made is not left out of sight. */
export function useNewBucket(buckets: readonly string[] | undefined, show: (bucket: string) => void): void {
  const known = useRef(buckets);
  const showNew = useEffectEvent(() => {
    const before = known.current;
    known.current = buckets;
    if (!before || before === buckets) return;
    const [bucket, ...others] = new Set(buckets).difference(new Set(before));
    if (bucket !== undefined && others.length === 0) show(bucket);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: another list has come
  useEffect(() => showNew(), [buckets]);
}
