/*
 * Renders a list of the work waiting in other accounts, limited to the kinds that the caller asks
 * for. The works come from the shared leftWorkStore, so the list also follows what other readers
 * put there. A row gets its button when a saved account matches the work as the row renders.
 */
import {
  describeLeftWork,
  type LeftKind,
  nameOfOwner,
  onlyKinds,
} from '@corvane/bridge/connections/leftWork.ts';
import { useEffect } from 'react';
import { useStore } from 'zustand';
import { Button, mergeClassNames } from '../../ui/index.ts';
import { findAccountOf, leftWorkStore, readLeftWork } from './leftWorkStore.ts';
import { useReturnToOwner } from './useReturnToOwner.ts';

interface Props {
  /** What of it is told here. */
  kinds: readonly LeftKind[];
  className?: string;
}

/** Tells what waits in other accounts, each with a way back there. */
export function LeftWorkNotice({ kinds, className }: Props) {
  const works = useStore(leftWorkStore, (state) => state.works);
  const returnTo = useReturnToOwner();
  // The promise is dropped because an effect may return nothing but a cleanup; the result arrives
  // through the store.
  useEffect(() => void readLeftWork(), []);
  const shown = onlyKinds(works, kinds);
  if (shown.length === 0) return null;
  return (
    <ul
      aria-label="Waiting in other accounts"
      className={mergeClassNames(
        'grid gap-2 rounded-md border border-info-line bg-info-surface py-2 pr-2 pl-3 text-info',
        className,
      )}
    >
      {shown.map((work) => (
        <li key={`${work.endpoint} ${work.profileName}`} className="flex items-center gap-3">
          <p className="min-w-0 flex-1 tabular-nums">{describeLeftWork(work)}</p>
          {findAccountOf(work) && (
            <Button variant="outline" size="sm" className="max-w-1/2" onClick={() => returnTo(work)}>
              <span className="truncate">Go to {nameOfOwner(work)}</span>
            </Button>
          )}
        </li>
      ))}
    </ul>
  );
}
