import { type RefObject, startTransition, useEffect, useState } from 'react';
import { uploadRows } from './uploadListStore.ts';
import { isActive } from './uploadRow.ts';
import type { UploadsView } from './uploadRows.ts';

interface FollowedView {
  view: UploadsView;
  /** The row that should be at the top of the list; undefined leaves the list where it is. */
  topRow: number | undefined;
}

/**
 * The uploads as the list in that box shows them. The first that still runs stays in sight, and in the end the first that
 * failed, until the user looks elsewhere.
 */
export function useFollowedView(box: RefObject<HTMLElement | null>): FollowedView {
  const [followed, setFollowed] = useState<FollowedView>(() => ({
    view: uploadRows.view.getState(),
    topRow: undefined,
  }));
  useEffect(() => {
    const element = box.current!;
    const firstToWatch = watchFirst();
    let isElsewhere = false;
    // A button must not slip away under the pointer, nor while the question that it has asked is answered.
    const isInUse = () => element.matches(':hover, :focus-within, [aria-hidden=true] *');
    const look = () => {
      isElsewhere ||= isInUse();
    };
    const show = (view: UploadsView) => {
      const first = firstToWatch(view.current);
      // What has just ended stays above it.
      const topRow = first < 0 || isElsewhere || isInUse() ? undefined : Math.max(0, first - 1);
      // Many new rows are not to hold up the window.
      startTransition(() => setFollowed({ view, topRow }));
    };
    show(uploadRows.view.getState());
    const stop = uploadRows.view.subscribe((view, before) => {
      // A new request: what the user has looked at has moved down to the earlier uploads.
      if (view.earlier.length > before.earlier.length) isElsewhere = false;
      show(view);
    });
    element.addEventListener('scroll', look, { passive: true });
    return () => {
      stop();
      element.removeEventListener('scroll', look);
    };
  }, [box]);
  return followed;
}

/** Finds the first upload that runs, or else the first that failed. Of a long list, it looks at each row once. */
function watchFirst(): (current: readonly number[]) => number {
  let index = 0;
  let idBefore: number | undefined;
  return (current) => {
    // Earlier uploads have left the list.
    if (current[index - 1] !== idBefore) index = 0;
    while (index < current.length && hasStopped(current[index]!)) index++;
    idBefore = current[index - 1];
    return index < current.length ? index : current.findIndex(hasFailed);
  };
}

const hasFailed = (id: number) => uploadRows.row(id)?.status === 'error';

function hasStopped(id: number): boolean {
  const row = uploadRows.row(id);
  return !row || !isActive(row);
}
