import { edgeRequests } from '@corvane/bridge/publish/edge.ts';
import type { RequestRegistry } from '@corvane/shell';
import { holdClient, type QueryServices } from '../connections/index.ts';
import { type AskCloudFront, permitted, requireDistributionId } from '../delivery/index.ts';
import { answerCoded } from '../requests/answer.ts';
import { registerHandlers } from '../requests/bridge.ts';
import { logged } from '../requests/loggedHandlers.ts';
import { fetchLogs } from './logs/fetchLogs.ts';

const { zavuDeliveryFetchLogs } = edgeRequests;

/** Answers what the window asks of CloudFront's logs. */
export function registerEdge(requests: RequestRegistry, services: QueryServices, ask: AskCloudFront): void {
  const topic = { zavuDeliveryFetchLogs };
  const handlers = logged<typeof topic>({
    zavuDeliveryFetchLogs: ({ distributionId }) =>
      answerCoded('The logs could not be read', async () => {
        requireDistributionId(distributionId);
        const client = holdClient(services);
        const { DistributionConfig } = await ask((cloudFront) =>
          permitted('cloudfront:GetDistributionConfig', () =>
            cloudFront.getDistributionConfig({ Id: distributionId }),
          ),
        );
        return await fetchLogs(client, distributionId, DistributionConfig?.Logging);
      }),
  });
  registerHandlers(requests, topic)(handlers);
}
