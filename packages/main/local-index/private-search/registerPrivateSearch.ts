/*
 * Connects the window's requests for the private search with the plans, the builds and the word
 * index. A plan request lists a folder and keeps the result; a build request takes that plan,
 * reads its objects and sends each text to the index thread, where search, stats and clear are
 * answered too. The search key is fetched here and handed along, and the account's scope goes with
 * every question to the thread.
 */
import { join } from 'node:path';
import { privateSearchProgress, privateSearchRequests } from '@corvane/bridge/local-index/privateSearch.ts';
import type { Page, Shell } from '@corvane/shell';
import type { BackgroundWork, LastingSignIn, SignIn } from '../../connections/index.ts';
import { answer } from '../../requests/answer.ts';
import { push, registerHandlers } from '../../requests/bridge.ts';
import { isFilled, isText, numberWithin, requireInput } from '../../requests/inputs.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import { tellProgress } from '../../requests/tellProgress.ts';
import { AnsweringThread } from '../../threads/answeringThread.ts';
import { IndexBuilds } from './indexBuilds.ts';
import { IndexPlans } from './indexPlans.ts';
import { SearchKey } from './searchKey.ts';
import { tokenizePrivateSearch } from './words.ts';
import type { wordAnswers } from './wordThread.ts';

interface PrivateSearchServices extends LastingSignIn {
  shell: Pick<Shell, 'requests' | 'secureStorage' | 'settings' | 'userDataFolder'>;
  identity: Pick<SignIn['identity'], 'currentOwner' | 'accountIdentifiers'>;
  work: Pick<BackgroundWork, 'register'>;
  getMainWindow(): { page: Pick<Page, 'send'> } | null;
}

/**
 * The window hears of every tenth object: a build of 25 tells of 10 and 20, and its end shows in
 * the reply.
 */
const progressStep = 10;
const resultLimit = numberWithin(1, 200, Math.floor);

/** Answers the window's requests to find words in the text of objects, without keeping any of it. */
export function registerPrivateSearchIPCHandlers(services: PrivateSearchServices): void {
  const { shell, identity, work, getMainWindow } = services;
  const path = join(shell.userDataFolder, 'private-content-search.db');
  // SQLite is called synchronously by the index, so it works in a thread of its own and a long
  // write does not hold up the main process.
  const index = new AnsweringThread<typeof wordAnswers>(new URL('./wordThread.ts', import.meta.url));
  const searchKey = new SearchKey(shell);
  const plans = new IndexPlans(services);
  const builds = new IndexBuilds(services);
  work.register(builds);
  /** Each account sees only what it has indexed. */
  const currentScope = () => identity.accountIdentifiers()[0] ?? 'no-active-account';
  // Built anew for each request, as the account may have changed. Without a bucket the question
  // covers all buckets of the account, so a clear then removes everything the account has indexed.
  const scopeOf = (bucket: unknown) => ({
    path,
    scope: currentScope(),
    bucket: isText(bucket) && bucket ? bucket : undefined,
  });
  // Only the boolean true will do; the text 'true' is refused.
  const requireConfirmed = (confirm: unknown) =>
    requireInput(confirm === true, 'Explicit confirmation is required');

  const handlers = logged<typeof privateSearchRequests>({
    privateSearchPlan: ({ bucket, prefix }) =>
      answer('The folder could not be listed', async () => {
        requireInput(isFilled(bucket), 'bucket is required');
        const place = { scope: currentScope(), bucket, prefix: isText(prefix) ? prefix : '' };
        return { plan: await plans.make(place) };
      }),

    async privateSearchBuild({ planId, confirm, runId }, event) {
      const tell = tellProgress(event, runId);
      const reply = await answer('The folder could not be indexed', async () => {
        requireConfirmed(confirm);
        // Before the plan is used up, and before anything is read that could not be kept.
        const key = searchKey.get();
        const plan = plans.take(planId, currentScope());
        // The scope comes from the plan and not from the current account, so rows written late in
        // a build still belong to whoever made the plan.
        const { scope, bucket, prefix } = plan;
        return await builds.run(plan, {
          add: (text) => index.ask('add', { path, scope, bucket, searchKey: key, ...text }),
          prune: (keys) => index.ask('prune', { path, scope, bucket, prefix, keys }),
          onProgress(progress) {
            tell(progress.done);
            if (progress.done % progressStep === 0)
              push(getMainWindow()?.page, privateSearchProgress, progress);
          },
        });
      });
      // One failed object is enough to turn the reply into a failure, but the counts stay in it:
      // 24 of 25 gives success false with partial true and indexed 24.
      if (!reply.success || reply.failed === 0) return reply;
      return { ...reply, success: false, error: `${reply.failed} object(s) could not be indexed` };
    },

    privateSearchSearch: ({ query, bucket, limit }) =>
      answer('Search failed', async () => {
        // Must end here: the index looks for objects that lack none of the wanted words, and with
        // no words that would be all of them. It also spares making a search key for nothing.
        if (!isText(query) || tokenizePrivateSearch(query).length === 0) return { results: [] };
        const question = { query, limit: resultLimit(limit, 50), searchKey: searchKey.get() };
        return { ...(await index.ask('search', { ...scopeOf(bucket), ...question })), localOnly: true };
      }),

    privateSearchStats: ({ bucket }) =>
      answer('The index could not be read', () => index.ask('getStats', scopeOf(bucket))),

    privateSearchClear: ({ bucket, confirm }) =>
      answer('The index could not be cleared', async () => {
        requireConfirmed(confirm);
        return { removed: await index.ask('clear', scopeOf(bucket)) };
      }),
  });
  registerHandlers(shell.requests, privateSearchRequests)(handlers);
}
