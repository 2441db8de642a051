import type { CrossProfileSyncRelationship } from '@corvane/bridge/cross-profile/syncRelationship.ts';
import type { AccountClients, LastingWork } from '../../connections/index.ts';
import { isSameStorage } from '../isSameStorage.ts';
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
  const from = await accounts.createLastingClient(source, work);
  try {
    const to = await accounts.createLastingClient(destination, work);
    try {
      return await use({
        source: { client: from, location: source },
        destination: { client: to, location: destination },
      });
    } finally {
      to.destroy();
    }
  } finally {
    from.destroy();
  }
}
