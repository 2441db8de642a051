/*
 * Handles the window's request for plan advice. Two nested askers provide a CloudFront and a
 * CloudWatch client, and `analyze` uses them in turn: it checks the ID, reads the distribution,
 * then its traffic, and hands the sums and the configuration to advisePlan. As the steps wait for
 * each other, a failure in one keeps the later ones from starting.
 */
import type { CloudFront } from '@aws-sdk/client-cloudfront';
import type { CloudWatchClient } from '@aws-sdk/client-cloudwatch';
import { type PlanAnalysis, planRequests } from '@corvane/bridge/delivery/plans.ts';
import type { RequestRegistry } from '@corvane/shell';
import { type QueryServices, serviceAsker } from '../../connections/index.ts';
import { answerCoded } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import type { AskCloudFront } from '../cloudfront/askCloudFront.ts';
import { requireDistributionId } from '../cloudfront/distributions.ts';
import { permitted } from '../cloudfront/permitted.ts';
import { advisePlan } from './advisePlan.ts';

/** CloudWatch has the figures of all distributions there. */
const metricsRegion = 'us-east-1';

/** Answers what a distribution would cost by CloudFront's plans. */
export function registerPlans(requests: RequestRegistry, ask: AskCloudFront, services: QueryServices): void {
  const askCloudWatch = serviceAsker(services, services.clients.getCloudWatchClient, 'Region is required');
  const handlers = logged<typeof planRequests>({
    cloudFrontPlanAdvisor: ({ distributionId }) =>
      answerCoded('Unknown CloudFront error', () =>
        ask((cloudFront) =>
          askCloudWatch(metricsRegion, (cloudWatch) => analyze(cloudFront, cloudWatch, distributionId)),
        ),
      ),
  });
  registerHandlers(requests, planRequests)(handlers);
}

async function analyze(
  cloudFront: CloudFront,
  cloudWatch: CloudWatchClient,
  id: unknown,
): Promise<PlanAnalysis> {
  // The ID comes from the window as `unknown`. This check has to stay ahead of the calls, as it
  // also narrows the type to what they accept.
  requireDistributionId(id);
  const { Distribution } = await permitted('cloudfront:GetDistribution', () =>
    cloudFront.getDistribution({ Id: id }),
  );
  // Loaded only when advice is asked for; the imports above take nothing but types from the
  // CloudWatch SDK.
  const { readTraffic, windowDays } = await import('./readTraffic.ts');
  const { window, daily } = await permitted('cloudwatch:GetMetricData', () => readTraffic(cloudWatch, id));
  // Without any traffic `daily` is empty and both sums are 0.
  const requests = daily.reduce((sum, day) => sum + day.requests, 0);
  const bytesDownloaded = daily.reduce((sum, day) => sum + day.bytes, 0);
  // A GB is 2 ** 30 bytes here, in line with the 1,024 GB to a TB of the price tables. Days
  // without data add nothing and are not extrapolated.
  const usage = {
    requests,
    bytesDownloaded,
    windowDays,
    daysWithData: daily.length,
    // The window is a month.
    monthlyRequests: requests,
    monthlyTransferGb: bytesDownloaded / 2 ** 30,
  };
  return { distributionId: id, window, daily, advice: advisePlan(usage, Distribution!.DistributionConfig!) };
}
