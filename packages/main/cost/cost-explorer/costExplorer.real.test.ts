/*
 * Sends Cost Explorer requests through a test session and checks both the replies and what AWS was
 * asked. The answer set up for the service 'ce' records each request in asked and takes its reply
 * from the queue of that operation in replies. A test therefore fills the queue first, calls the
 * API and then compares. Both variables are shared by the tests and emptied before each one.
 */
import { beforeEach, expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { TestCosts } from '../testCosts.ts';

/** What Cost Explorer was asked, and what it answers to each operation, one answer after the other. */
let asked: Record<string, unknown>[] = [];
/**
 * The keys are operation names such as GetCostAndUsage. Each answer is taken off the front of its
 * list, so a test must queue them in the order of the requests it expects.
 */
let replies: Record<string, object[]> = {};

const aws = await startAwsForTests({
  answers: [
    {
      match: { service: 'ce' },
      // The operation is stored next to the fields of the body, so that one entry tells the whole
      // request. Once a queue is empty or missing, the reply is a successful but empty object; the
      // status test relies on this and queues nothing.
      reply({ operation = '' }, body) {
        asked.push({ ...JSON.parse(body), operation });
        return Response.json(replies[operation]?.shift() ?? {});
      },
    },
  ],
});
// Assigning new values is enough, since the reply function looks the variables up at each request.
beforeEach(() => {
  asked = [];
  replies = {};
});
const signIn = (endpoint?: string) => new TestCosts(aws.credentials, endpoint);

/**
 * Builds one group as Cost Explorer sends it, with the amount as text; readCosts has to turn it
 * into a number.
 */
const usage = (name: string, Amount: string, Unit = 'EUR') => ({
  Keys: [name],
  Metrics: { UnblendedCost: { Amount, Unit } },
});
const ofS3 = { Dimensions: { Key: 'SERVICE', Values: ['Amazon Simple Storage Service'] } };

test('adds up what was billed, page by page, the most expensive first', async () => {
  using session = signIn();
  // The end is no date on purpose of the comparison below: periods must come through as the texts
  // they were, without being parsed.
  const [july, august] = ['2026-07-01', '2026-08-01'].map((Start) => ({ Start, End: '…' }));
  // July adds 0.5 and 2.25 to 2.75; the amount 'none' is no number and is dropped. The first
  // August result has no groups, so its Total of 1 becomes a single usage named Total. The second
  // has a Total of 0, which leaves the list of usages empty. The grand total is 2.75 + 1 + 0 =
  // 3.75.
  replies.GetCostAndUsage = [
    {
      ResultsByTime: [
        {
          TimePeriod: july,
          Groups: [usage('Requests', '0.5'), usage('Storage', '2.25'), usage('Odd', 'none')],
        },
      ],
      NextPageToken: 'more',
    },
    {
      ResultsByTime: [
        { TimePeriod: august, Groups: [], Total: { UnblendedCost: { Amount: '1', Unit: 'EUR' } } },
        { TimePeriod: august, Total: { UnblendedCost: { Amount: '0', Unit: 'EUR' } } },
      ],
    },
  ];
  expect(await session.api.costExplorer.getS3MonthlyTrend({ months: 2 })).toEqual({
    success: true,
    months: [
      {
        period: { start: '2026-07-01', end: '…' },
        total: 2.75,
        unit: 'EUR',
        byUsageType: [
          { usageType: 'Storage', amount: 2.25, unit: 'EUR' },
          { usageType: 'Requests', amount: 0.5, unit: 'EUR' },
        ],
      },
      expect.objectContaining({ total: 1, byUsageType: [{ usageType: 'Total', amount: 1, unit: 'EUR' }] }),
      expect.objectContaining({ total: 0, byUsageType: [] }),
    ],
    grandTotal: 3.75,
    unit: 'EUR',
    scope: 'account-s3',
  });
  // The length must match too, so there are exactly two requests, and the second carries the token
  // of the first page.
  expect(asked).toMatchObject([
    { Granularity: 'MONTHLY', Filter: ofS3, GroupBy: [{ Type: 'DIMENSION', Key: 'USAGE_TYPE' }] },
    { NextPageToken: 'more' },
  ]);
  expect(aws.requests({ service: 'ce' }).every(({ region }) => region === 'us-east-1')).toBe(true);
});

test('tells what one bucket was billed, by the tag that names it', async () => {
  using session = signIn();
  const { getBucketActualCost } = session.api.costExplorer;
  const named = { bucketName: 'photos', tagKey: 'bucket' };
  // The bucket has a group, but it cost 0. The request succeeds, and hasData is false because no
  // total is above zero.
  replies.GetCostAndUsage = [{ ResultsByTime: [{ Groups: [usage('Storage', '0')] }] }];
  expect(await getBucketActualCost(named)).toMatchObject({ success: true, hasData: false, ...named });
  const ofBucket = { Tags: { Key: 'bucket', Values: ['photos'], MatchOptions: ['EQUALS'] } };
  expect(asked).toMatchObject([{ Filter: { And: [ofS3, ofBucket] } }]);
  // A tag key of one blank counts as missing. It is refused before anything is sent, so asked
  // still holds only the request of the first call.
  expect(await getBucketActualCost({ ...named, tagKey: ' ' })).toMatchObject({ code: 'ValidationError' });
  expect(asked).toHaveLength(1);
});

test('names the tags that split the bills, or some that could', async () => {
  using session = signIn();
  const { listActiveCostAllocationTags } = session.api.costExplorer;
  const tags = (...names: string[]) => names.map((TagKey) => ({ TagKey }));
  // 'Name' stands on the second page, so hasNameTag is true only if both pages were read.
  replies.ListCostAllocationTags = [
    { CostAllocationTags: tags('team'), NextToken: 'more' },
    { CostAllocationTags: tags('Name') },
  ];
  expect(await listActiveCostAllocationTags()).toEqual({
    success: true,
    activeTags: ['team', 'Name'],
    hasNameTag: true,
  });
  // The empty reply answers the question for active tags, the next one the question for inactive
  // tags. Of those, 'aws:createdBy' is left out for its prefix.
  replies.ListCostAllocationTags = [{}, { CostAllocationTags: tags('aws:createdBy', 'bucket') }];
  expect(await listActiveCostAllocationTags()).toMatchObject({ activeTags: [], inactiveTags: ['bucket'] });
});

test('says why there are no costs, and asks nobody with the keys of another server', async () => {
  using session = signIn();
  const { costExplorer } = session.api;
  expect(await costExplorer.getStatus()).toEqual({ success: true, enabled: true, reason: 'ok' });
  // The first two codes are listed in the reasons of registerCostExplorer; the third is not and
  // must come out as 'unknown'.
  for (const [code, reason] of [
    ['AccessDeniedException', 'access-denied'],
    ['DataUnavailableException', 'service-not-enabled'],
    ['ValidationException', 'unknown'],
  ] as const) {
    // Each fault is ended before the next one is set, so that every round meets only its own
    // error.
    const end = aws.fault({ service: 'ce' }, { status: 400, code, message: 'No' });
    expect(await costExplorer.getStatus()).toEqual({ success: true, enabled: false, reason, detail: 'No' });
    end();
  }
  session.signOut();
  // Being signed out is a state that getStatus reports with a reason, whereas the request for the
  // trend fails with a code.
  expect(await costExplorer.getStatus()).toMatchObject({ reason: 'credentials-missing' });
  expect(await costExplorer.getS3MonthlyTrend()).toMatchObject({ code: 'NotLoggedIn' });
  session.signIn(aws.credentials, aws.endpoint);
  // The earlier calls did reach the server, so its record is cleared first; the empty list at the
  // end then speaks only for the calls made with the custom endpoint.
  aws.reset();
  expect(await costExplorer.getStatus()).toMatchObject({ reason: 'unsupported' });
  expect(await costExplorer.getS3MonthlyTrend()).toMatchObject({ code: 'UNSUPPORTED_ENDPOINT' });
  expect(aws.requests()).toEqual([]);
});
