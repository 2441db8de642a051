/*
 * Searches the buckets of one account one after another and gathers everything in a single record,
 * which searchBucket adds to as it goes. Errors end up in that record instead of being thrown, so
 * hits found before a failure are kept.
 */
import type { SavedAccount } from '@corvane/bridge/connections/savedCredentials.ts';
import type { AccountSearch } from '@corvane/bridge/objects/allAccounts.ts';
import { listBucketNames } from '../../connections/index.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { type AccountServices, withAccountClient } from './savedAccounts.ts';
import { type KeySearch, searchBucket } from './searchBucket.ts';

/** Finds the keys that contain a text in every bucket of a saved account. What cannot be searched is named. */
export async function searchAccount(
  services: AccountServices,
  account: SavedAccount,
  search: KeySearch,
): Promise<AccountSearch> {
  const found: AccountSearch = {
    accountId: account.id,
    accountLabel: account.label || account.id,
    results: [],
    skippedBuckets: [],
    scannedObjects: 0,
    truncatedBuckets: [],
    indexedBuckets: [],
    listRequests: 0,
  };
  try {
    await withAccountClient(services, account, async (coming) => {
      const client = await coming;
      // Counted before the request is sent, so a failed listing counts as well, but an account
      // without a client stays at 0.
      found.listRequests += 1;
      for (const bucketName of await listBucketNames(client)) {
        try {
          await searchBucket(found, client, { bucketName, isAtAws: !account.endpointUrl }, search);
        } catch (error) {
          // The loop then goes on with the next bucket.
          found.skippedBuckets.push({ bucketName, error: messageOf(error) || 'Search failed' });
        }
      }
    });
  } catch (error) {
    found.error = messageOf(error) || 'Account search failed';
  }
  return found;
}
