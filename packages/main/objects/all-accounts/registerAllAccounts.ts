/*
 * Connects the two all-accounts requests to the functions that do the work for one account. Both
 * pass the window's account list to askAccounts, which looks up the saved accounts and keeps their
 * order. A failure within an account becomes part of that account's entry, so the fallback of
 * answer is left for what fails around them, such as unlocking the saved credentials.
 */
import { allAccountsRequests } from '@corvane/bridge/objects/allAccounts.ts';
import type { RequestRegistry } from '@corvane/shell';
import { answer, refuse } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import { listAccountBuckets } from './listAccountBuckets.ts';
import { type AccountServices, askAccounts } from './savedAccounts.ts';
import { searchAccount } from './searchAccount.ts';
import type { SearchLocalIndex } from './searchBucket.ts';
import { normalizeGlobalSearchLimits } from './searchLimits.ts';

const longestText = 512;

/** Answers the requests that look into saved accounts beside the one that is signed in. */
export function registerAllAccounts(
  requests: RequestRegistry,
  services: AccountServices,
  { searchLocalIndex }: { searchLocalIndex?: SearchLocalIndex | undefined } = {},
): void {
  const handlers = logged<typeof allAccountsRequests>({
    async unifiedBucketsList({ accounts }) {
      const reply = await answer('Unexpected error', async () => ({
        results: await askAccounts(services, accounts, (account) => listAccountBuckets(services, account)),
      }));
      // A failed reply carries an empty list too, so results can be read either way.
      return reply.success ? reply : { ...reply, results: [] };
    },

    async unifiedBucketsSearch({ accounts, pattern, ...wanted }) {
      // KeySearch expects lower case. What is not a string becomes empty and is refused as too
      // short.
      const text = typeof pattern === 'string' ? pattern.trim().toLowerCase() : '';
      if (text.length < 2) return refuse('Enter at least 2 characters.');
      if (text.length > longestText) return refuse('Search text is too long.');
      const search = { text, limits: normalizeGlobalSearchLimits(wanted), searchLocalIndex };
      return await answer('Unexpected error', async () => {
        const searched = await askAccounts(services, accounts, (account) =>
          searchAccount(services, account, search),
        );
        // The hits appear twice: within their account, and in one flat list in the order of the
        // accounts.
        return { accounts: searched, results: searched.flatMap(({ results }) => results) };
      });
    },
  });
  registerHandlers(requests, allAccountsRequests)(handlers);
}
