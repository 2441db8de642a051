/*
 * Drives a load-all run from question to end. A request moves the state to confirm, where a folder
 * that is already complete is answered with a toast instead; run then awaits loadMore page by page
 * until nothing more is wanted. A ref holds the token of the current run, and clearing or
 * replacing it ends the loop after the page in flight.
 */
import { useEffectEvent, useLayoutEffect, useRef } from 'react';
import { formatCount } from '../../text/formatNumbers.ts';
import { useToast } from '../../ui/index.ts';
import type { LoadAllState } from '../footer/loadAll.ts';
import { LOAD_ALL_OBJECT_CAP } from '../listing/continuousListing.ts';
import type { Listing } from './useListing.ts';
import { useStateIn } from './useStateIn.ts';

/** Loads the whole folder, page after page, once the user has agreed. */
export function useLoadAll(place: string, listing: Listing, loadedCount: number) {
  const { push } = useToast();
  const [state, setState] = useStateIn<LoadAllState>(place, 'idle');
  const running = useRef<object>(undefined);
  const { isContinuous, hasMore, isLoading, refusal, loadMore } = listing;

  const stop = () => {
    running.current = undefined;
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: a run ends with its folder
  useLayoutEffect(() => stop, [place, isContinuous]);

  const isComplete = isContinuous && !hasMore && !isLoading && !refusal;
  const tellComplete = useEffectEvent(() => {
    setState('idle');
    push({
      title: 'Everything is loaded',
      message: `All ${formatCount(loadedCount)} objects in this folder are already loaded.`,
    });
  });
  // Before the question shows.
  useLayoutEffect(() => {
    // As a layout effect this sets idle before the browser paints, so the confirm state does not
    // flash up.
    if (state === 'confirm' && isComplete) tellComplete();
  }, [state, isComplete]);

  return {
    state,
    /** Asks the user first. */
    request: () => setState((now) => (now === 'running' ? now : 'confirm')),
    cancel() {
      stop();
      setState('idle');
    },
    async run() {
      // A fresh object is equal only to itself, so a later run or a stop makes the comparisons
      // below fail for this one.
      const run = {};
      running.current = run;
      setState('running');
      let isMoreWanted = hasMore && loadedCount < LOAD_ALL_OBJECT_CAP;
      while (isMoreWanted && running.current === run) {
        const { isError, hasNextPage, data } = await loadMore();
        // Counted from the answer, since loadedCount is still the value of the render in which the
        // run began.
        const count = data?.pages.reduce((sum, { objects }) => sum + objects.length, 0) ?? 0;
        isMoreWanted = !isError && hasNextPage && count < LOAD_ALL_OBJECT_CAP;
      }
      // A run that was stopped or replaced must not touch the state: it may belong to a newer run
      // by now.
      if (running.current !== run) return;
      stop();
      setState('idle');
    },
  };
}
