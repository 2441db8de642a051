/*
 * Connects each Athena request of the bridge to the function that does its work. A handler takes
 * the region out of the input, ask supplies a client for it, and the rest goes to the function;
 * answer wraps the whole so that failures become coded answers. The functions never see the
 * session or the region's client being chosen.
 */
import { athenaRequests } from '@corvane/bridge/cost/athena.ts';
import type { RequestRegistry } from '@corvane/shell';
import { type QueryServices, serviceAsker } from '../../connections/index.ts';
import { answerCoded } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { isFilled, requireInput } from '../../requests/inputs.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import { listRecentExecutions, readExecution, startQuery } from './executions.ts';
import { readResults } from './readResults.ts';
import { listDataCatalogs, listWorkGroups, readWorkGroup } from './workGroups.ts';

/** Answers the window's requests to Athena, which runs queries in SQL over what many objects hold. */
export function registerQueries(requests: RequestRegistry, services: QueryServices): void {
  // The SDK module is imported inside the loader, so registering alone does not load it.
  const getAthena = services.clients.serviceClients(
    'Athena',
    async () => (await import('@aws-sdk/client-athena')).Athena,
  );
  const ask = serviceAsker(services, getAthena, 'Region is required for Athena queries');
  // Fixes the failure message that all handlers here share.
  const answer = <Reply extends object>(work: () => Promise<Reply>) => answerCoded('Athena has failed', work);

  const handlers = logged<typeof athenaRequests>({
    athenaListWorkGroups: ({ region }) => answer(() => ask(region, listWorkGroups)),
    athenaGetWorkGroup: ({ region, name }) =>
      answer(() => ask(region, (athena) => readWorkGroup(athena, name))),
    athenaListDataCatalogs: ({ region, workGroup }) =>
      answer(() => ask(region, (athena) => listDataCatalogs(athena, workGroup))),
    athenaStartQuery: (query) =>
      answer(async () => {
        // Comes before ask, so a blank query is refused without a client or a request. The text
        // itself is passed on untrimmed.
        requireInput(isFilled(query.queryString), 'Query string is required');
        return await ask(query.region, (athena) => startQuery(athena, query));
      }),
    athenaGetQueryStatus: ({ region, queryExecutionId }) =>
      answer(() => ask(region, (athena) => readExecution(athena, queryExecutionId))),
    // What remains without the region is the page: the query's id, the token and the page size.
    athenaGetQueryResults: ({ region, ...page }) =>
      answer(() => ask(region, (athena) => readResults(athena, page))),
    athenaCancelQuery: ({ region, queryExecutionId: QueryExecutionId }) =>
      answer(() =>
        ask(region, async (athena) => {
          // The reply to a stop holds nothing for the window, so an empty object stands for
          // success.
          await athena.stopQueryExecution({ QueryExecutionId });
          return {};
        }),
      ),
    athenaListRecentQueries: ({ region, ...which }) =>
      answer(() => ask(region, (athena) => listRecentExecutions(athena, which))),
  });
  registerHandlers(requests, athenaRequests)(handlers);
}
