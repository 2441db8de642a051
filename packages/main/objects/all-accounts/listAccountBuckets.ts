import type { SavedAccount } from '@corvane/bridge/connections/savedCredentials.ts';
import type { AccountBuckets } from '@corvane/bridge/objects/allAccounts.ts';
import { withinTime } from '../../async/withinTime.ts';
import { listBucketNames } from '../../connections/index.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { type AccountServices, withAccountClient } from './savedAccounts.ts';

/** In seconds. */
const longestListing = 15;

/** Lists the buckets of a saved account, or says why that cannot be done. */
export async function listAccountBuckets(
  services: AccountServices,
  account: SavedAccount,
): Promise<AccountBuckets> {
  const label = account.label || account.id;
  const tooLate = `ListBuckets(${label}) got no answer within ${longestListing} seconds.`;
  const about = {
    accountId: account.id,
    label,
    authMethod: account.authMethod,
    region: account.region || 'us-east-1',
  };
  const end = new AbortController();
  try {
    const buckets = await withAccountClient(services, account, (client) => {
      // The keys may also come late: from a portal, or from a program that a profile names.
      const listing = client.then((ready) => listBucketNames(ready, end.signal));
      return withinTime(listing, longestListing * 1000, tooLate);
    });
    return { ...about, buckets, error: null };
  } catch (error) {
    return { ...about, buckets: null, error: messageOf(error) || 'Failed to list buckets' };
  } finally {
    end.abort();
  }
}
