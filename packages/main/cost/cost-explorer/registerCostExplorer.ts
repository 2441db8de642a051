/*
 * Ties the Cost Explorer requests to the modules that read costs and tags. All of them go through
 * ask, which gets a client for the one fixed region and checks the sign-in before the work begins.
 * Three handlers leave their failures to answerCoded; getStatus catches its own and reports them
 * as a reason. The reading modules are imported only when a request needs them, so that
 * registering does not load the SDK.
 */
import type { CostExplorerClient } from '@aws-sdk/client-cost-explorer';
import { type CostExplorerStatus, costExplorerRequests } from '@corvane/bridge/cost/costExplorer.ts';
import type { RequestRegistry } from '@corvane/shell';
import { holdClient, type QueryServices } from '../../connections/index.ts';
import { extractAwsErrorCode } from '../../errors/awsErrors.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { answerCoded } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { isFilled, requireInput } from '../../requests/inputs.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import { lastNMonthsRange } from './lastMonths.ts';

/** Cost Explorer is there alone, wherever buckets are. */
const region = 'us-east-1';

/**
 * The keys are error codes as extractAwsErrorCode returns them. Different codes can mean the same
 * to the user, such as the two for denied access. A code that is not listed gives undefined, which
 * getStatus turns into 'unknown'.
 */
const reasons: Record<string, CostExplorerStatus['reason']> = {
  NotLoggedIn: 'credentials-missing',
  AccessDeniedException: 'access-denied',
  AccessDenied: 'access-denied',
  DataUnavailableException: 'service-not-enabled',
  OptInRequired: 'service-not-enabled',
  UNSUPPORTED_ENDPOINT: 'unsupported',
};

/** Answers the window's requests for what AWS has billed. */
export function registerCostExplorer(requests: RequestRegistry, services: QueryServices): void {
  const getClient = services.clients.serviceClients(
    'Cost Explorer',
    async () => (await import('@aws-sdk/client-cost-explorer')).CostExplorerClient,
  );
  const ask = async <Reply>(work: (client: CostExplorerClient) => Promise<Reply>): Promise<Reply> => {
    // The order matters: the sign-in is noted before the wait for the client and checked right
    // after it, because the user may sign out or change accounts in between. If the check throws,
    // the work never starts.
    const checkSignIn = holdClient(services);
    const client = await getClient(region);
    checkSignIn();
    return await work(client);
  };

  const handlers = logged<typeof costExplorerRequests>({
    // Success is true even if Cost Explorer refuses, since the question was whether it can be
    // used, and that has been answered. An AccessDeniedException gives enabled false, the reason
    // 'access-denied' and the message of the error as detail.
    async getStatus() {
      try {
        await ask(async (client) => (await import('./readCosts.ts')).probeCosts(client));
        return { success: true, enabled: true, reason: 'ok' };
      } catch (error) {
        const reason = reasons[extractAwsErrorCode(error)] ?? 'unknown';
        return { success: true, enabled: false, reason, detail: messageOf(error) };
      }
    },

    getS3MonthlyTrend: ({ months, granularity }) =>
      answerCoded('Failed to fetch S3 cost trend', () =>
        ask(async (client) => {
          const { ofS3, readCosts } = await import('./readCosts.ts');
          // The months need no check here: lastNMonthsRange accepts any value and falls back to 6.
          // Any granularity other than 'DAILY' counts as monthly. With 'DAILY', the months of the
          // reply hold one entry per day.
          const costs = await readCosts(client, {
            TimePeriod: lastNMonthsRange(months),
            Granularity: granularity === 'DAILY' ? 'DAILY' : 'MONTHLY',
            Filter: ofS3,
          });
          return { ...costs, scope: 'account-s3' as const };
        }),
      ),

    getBucketActualCost: ({ bucketName, tagKey, months }) =>
      answerCoded('Failed to fetch bucket cost', async () => {
        // Both inputs are checked before ask, so a request without them needs neither a client nor
        // a paid call.
        requireInput(isFilled(bucketName), 'bucketName is required', 'ValidationError');
        requireInput(
          isFilled(tagKey),
          'tagKey is required (the cost-allocation tag whose value matches the bucket name)',
          'ValidationError',
        );
        return await ask(async (client) => {
          const { ofS3, readCosts } = await import('./readCosts.ts');
          // The bill knows buckets only by their tags. For the tag key 'bucket' and the bucket
          // 'photos', this matches costs tagged bucket=photos, and the filter below keeps only
          // those of S3.
          const ofBucket = { Tags: { Key: tagKey, Values: [bucketName], MatchOptions: ['EQUALS' as const] } };
          const costs = await readCosts(client, {
            TimePeriod: lastNMonthsRange(months),
            Granularity: 'MONTHLY',
            Filter: { And: [ofS3, ofBucket] },
          });
          // False if no month has a total above zero. A tag that matches nothing and a bucket that
          // cost nothing look the same here.
          const hasData = costs.months.some(({ total }) => total > 0);
          return { ...costs, hasData, tagKey, bucketName, scope: 'bucket-tag-filter' as const };
        });
      }),

    listActiveCostAllocationTags: () =>
      answerCoded('Failed to list cost allocation tags', () =>
        ask(async (client) => (await import('./listCostTags.ts')).listCostTags(client)),
      ),
  });
  registerHandlers(requests, costExplorerRequests)(handlers);
}
