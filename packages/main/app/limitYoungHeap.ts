import { PerformanceObserver } from 'node:perf_hooks';
import { getHeapSpaceStatistics, setFlagsFromString } from 'node:v8';

/** In bytes. */
const enough = 8 * 1024 ** 2;

/**
 * Lets the room for the youngest objects grow while many requests are made, but only to what is of use to them. It would otherwise
 * get ever larger while a long listing is kept: with 200,000 objects that is 60 MB more, and no faster.
 */
export function limitYoungHeap(): void {
  const limit = () => {
    const young = getHeapSpaceStatistics().find(({ space_name }) => space_name === 'new_space')!;
    letYoungHeapGrow(young.space_size < enough);
  };
  new PerformanceObserver(limit).observe({ entryTypes: ['gc'] });
}

/** This holds for all threads, so those that keep much have a limit of their own. */
export function letYoungHeapGrow(mayGrow: boolean): void {
  setFlagsFromString(`--semi-space-growth-factor=${mayGrow ? 2 : 1}`);
}
