import type { CrossProfileSyncRelationship } from '@corvane/bridge/cross-profile/syncRelationship.ts';
import type { AccountClients } from '../../connections/index.ts';
import { type KnowsJobs, refuseMeeting } from '../../s3/places/refuseMeeting.ts';
import { placeAt } from '../placesOf.ts';

interface Services {
  accountClients: Pick<AccountClients, 'endpointOf'>;
  jobsAtWork: KnowsJobs;
}

/** Fails while objects are on their way from or to one of the two places: what has left one and not arrived looks deleted. */
export async function refuseHalfMoved(
  { accountClients, jobsAtWork }: Services,
  { source, destination }: Pick<CrossProfileSyncRelationship, 'source' | 'destination'>,
): Promise<void> {
  await refuseMeeting(jobsAtWork, {
    takes: [source, destination].map((side) => placeAt(accountClients, side)),
  });
}
