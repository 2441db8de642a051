/*
 * Asks the plan advisor through its registered handler, with a real distribution and real metrics
 * put into the AWS endpoint that the test support starts. The distribution has logging on, so that
 * one plan gets a caveat, and the metrics lie on both sides of each end of the 30 days. The reply
 * is then compared with sums and prices worked out by hand.
 */
import { CloudFront } from '@aws-sdk/client-cloudfront';
import { CloudWatchClient, PutMetricDataCommand } from '@aws-sdk/client-cloudwatch';
import { planRequests } from '@corvane/bridge/delivery/plans.ts';
import { expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { clientOf } from '../../testing/testClient.ts';
import { TestSession } from '../../testing/testSession.ts';
import { registerCloudFront } from '../registerCloudFront.ts';

const aws = await startAwsForTests();
const day = 86_400_000;

test('a month of 30 TB and 40 million requests is priced by the plans and as it goes', async () => {
  using session = new TestSession(aws.credentials);
  registerCloudFront(session.registry, session);
  const { cloudFrontPlanAdvisor: advise } = clientOf(session.registry, planRequests);
  const { endpoint, credentials } = aws;
  const settings = { endpoint, credentials, region: 'us-east-1' };
  const origin = { Id: 'web', DomainName: 'www.example.com' };
  // Of the features that plans can lack, this configuration uses logging alone, so Free has one
  // caveat and the other plans have none.
  const { Distribution } = await new CloudFront(settings).createDistribution({
    DistributionConfig: {
      CallerReference: 'plans',
      Comment: '',
      Enabled: true,
      Origins: { Quantity: 1, Items: [origin] },
      DefaultCacheBehavior: { TargetOriginId: 'web', ViewerProtocolPolicy: 'https-only' },
      Logging: { Enabled: true, IncludeCookies: false, Bucket: 'logs.s3.amazonaws.com', Prefix: '' },
    },
  });
  const distributionId = Distribution!.Id!;
  const today = Math.floor(Date.now() / day) * day;
  // CloudWatch keeps a separate series for each set of dimensions, so these must be the very ones
  // that readTraffic asks for.
  const Dimensions = [
    { Name: 'DistributionId', Value: distributionId },
    { Name: 'Region', Value: 'Global' },
  ];
  // Today is not over, and the last one was before the month.
  for (const daysAgo of [0, 1, 30, 31]) {
    // Each point lies on midnight UTC. The start of a CloudWatch window is inclusive and its end
    // exclusive, so the point 30 days ago counts and the one of today does not. Two days of 20
    // million requests and 15 TB make the 40 million and 30,720 GB below.
    const Timestamp = new Date(today - daysAgo * day);
    const metric = (MetricName: string, Value: number) => ({ MetricName, Value, Timestamp, Dimensions });
    await new CloudWatchClient(settings).send(
      new PutMetricDataCommand({
        Namespace: 'AWS/CloudFront',
        MetricData: [metric('Requests', 20_000_000), metric('BytesDownloaded', 15 * 2 ** 40)],
      }),
    );
  }

  const reply = await advise({ distributionId });
  expect(reply).toMatchObject({
    success: true,
    window: { start: new Date(today - 30 * day).toISOString(), end: new Date(today).toISOString() },
    advice: {
      usage: { monthlyRequests: 40_000_000, monthlyTransferGb: 30_720, daysWithData: 2 },
      payAsYouGo: {
        // 10,240 GB at 0.085 USD and 20,480 at 0.08.
        transferUsd: expect.closeTo(2508.8),
        requestsUsd: expect.closeTo(40),
        totalUsd: expect.closeTo(2548.8),
        // 10,240 GB at 0.085 USD and 19,456 at 0.08, and 30 million requests.
        totalWithAlwaysFreeUsd: expect.closeTo(2456.88),
      },
      plans: [
        { name: 'Free', requestUtilization: 40, transferUtilization: 307.2, caveats: [/logging/] },
        { name: 'Pro', requestUtilization: 4, transferUtilization: 0.6, fitsUsage: false, caveats: [] },
        { name: 'Business', requestUtilization: 0.32, transferUtilization: 0.6, fitsUsage: true },
        { name: 'Premium', requestUtilization: 0.08, fitsUsage: true },
      ].map((plan) => ({
        ...plan,
        ...(plan.caveats && { caveats: plan.caveats.map((text) => expect.stringMatching(text)) }),
      })),
      recommendedPlanId: 'business',
    },
  });
  // This ID is refused before the distribution or any metric is read.
  expect(await advise({ distributionId: '../x' })).toMatchObject({
    error: 'A valid distribution ID is required',
  });
});
