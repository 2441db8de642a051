import type {
  CrossProfileLocation,
  CrossProfileTransferJob,
} from '@corvane/bridge/cross-profile/transferJob.ts';
import type { AccountClients } from '../connections/index.ts';
import type { JobPlaces } from '../s3/places/jobPlaces.ts';
import type { Place } from '../s3/places/mirrors.ts';
import { destinationKey } from './destinationKey.ts';

type Accounts = Pick<AccountClients, 'endpointOf'>;

/** One side of a transfer, as other features know the place. */
export function placeAt(
  accounts: Accounts,
  { accountId, bucket, prefix = '', objectKey = prefix }: CrossProfileLocation,
): Place {
  return { endpoint: accounts.endpointOf(accountId), bucketName: bucket, prefix: objectKey };
}

/** Where a transfer takes objects from, and where it brings them. `keys` are those that were chosen; otherwise it takes all. */
export function placesOf(
  accounts: Accounts,
  job: Pick<CrossProfileTransferJob, 'id' | 'firstJobId' | 'source' | 'destination' | 'options'>,
  keys: readonly string[] | undefined,
): Pick<JobPlaces, 'from' | 'to'> {
  const { source, destination } = job;
  const places = { from: placeAt(accounts, source), to: placeAt(accounts, destination) };
  if (!keys) return places;
  return {
    from: { ...places.from, keys: new Set(keys) },
    to: { ...places.to, keys: new Set(keys.map((key) => destinationKey(job, key))) },
  };
}
