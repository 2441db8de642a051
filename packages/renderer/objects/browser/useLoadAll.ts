import { useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react';
import { useToast } from '../../ui/index.ts';
import type { LoadAllState } from '../footer/loadAll.ts';
import { LOAD_ALL_OBJECT_CAP } from '../listing/continuousListing.ts';
import { everythingIsLoaded } from './browserTools.ts';
import type { Listing } from './useListing.ts';
import { useStateIn } from './useStateIn.ts';

/** Loads the whole folder, page after page, once the user has agreed. */
export function useLoadAll(place: string, listing: Listing, loadedCount: number) {
  const { push } = useToast();
  const [state, setState] = useStateIn<LoadAllState>(place, 'idle');
  const running = useRef<object>(undefined);
  const { isContinuous, hasMore, isFetching, isLoading, error, loadMore } = listing;

  const stop = () => {
    running.current = undefined;
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: a run ends with its folder
  useLayoutEffect(() => stop, [place, isContinuous]);

  const isComplete = isContinuous && !hasMore && !isFetching && !isLoading && !error;
  const tellComplete = useEffectEvent(() => {
    setState('idle');
    push(everythingIsLoaded(loadedCount));
  });
  useEffect(() => {
    if (state === 'confirm' && isComplete) tellComplete();
  }, [state, isComplete]);

  return {
    state,
    request: () => setState('confirm'),
    cancel() {
      stop();
      setState('idle');
    },
    async run() {
      const run = {};
      running.current = run;
      setState('running');
      let isMoreWanted = hasMore && loadedCount < LOAD_ALL_OBJECT_CAP;
      while (isMoreWanted && running.current === run) {
        const { isError, hasNextPage, data } = await loadMore();
        const count = data?.pages.reduce((sum, { objects }) => sum + objects.length, 0) ?? 0;
        isMoreWanted = !isError && hasNextPage && count < LOAD_ALL_OBJECT_CAP;
      }
      if (running.current !== run) return;
      stop();
      setState('idle');
    },
  };
}
