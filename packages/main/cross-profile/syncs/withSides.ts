import type { CrossProfileSyncRelationship } from '@corvane/bridge/cross-profile/syncRelationship.ts';
import type { AccountClients, LastingWork } from '../../connections/index.ts';
import { isSameStorage } from '../isSameStorage.ts';
import { openSide } from '../jobs/openSide.ts';
import type { Sides } from './isAlike.ts';
import { doOverlap } from './syncLocation.ts';

/** Does something with both sides of a relationship. Fails where they overlap, as one would feed the other. */
export async function withSides<Result>(
  accounts: AccountClients,
  { source, destination }: Pick<CrossProfileSyncRelationship, 'source' | 'destination'>,
  work: LastingWork,
  use: (sides: Sides) => Promise<Result>,
): Promise<Result> {
  if (
    doOverlap(source, destination) &&
    (await isSameStorage(accounts, source.accountId, destination.accountId))
  )
    throw new Error('The saved profiles resolve to overlapping prefixes in the same storage bucket.');
  // Pages that were asked for ahead may still be on their way then, or wait for the network.
  const end = new AbortController();
  const signal = AbortSignal.any([work.signal, end.signal]);
  const lasting: LastingWork = {
    signal,
    onWaiting: (reason) => {
      if (!signal.aborted) work.onWaiting(reason);
    },
  };
  try {
    using from = await openSide(accounts, source, lasting);
    using to = await openSide(accounts, destination, lasting);
    return await use({ source: from, destination: to });
  } finally {
    end.abort();
  }
}
