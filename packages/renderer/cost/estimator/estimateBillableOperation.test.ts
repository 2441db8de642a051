/*
 * Pins down what estimateBillableOperation tells for an operation, down to the wording. Each row
 * of the table holds an operation, a Region and its usage, followed by the cost lines expected in
 * that order; every line that comes back is flattened into the same kind of string and compared
 * whole. The remaining tests cover what the rows leave out: the Region's name and kind of pricing,
 * the total of scans, the IAM actions and unknown operations.
 */
import { expect, it } from 'vitest';
import { billableOperationCatalog } from '../priceList.ts';
import type { BillableOperationRequest, BillableOperationUsage } from './estimate.ts';
import { estimateBillableOperation } from './estimateBillableOperation.ts';

/**
 * Taken from the request's own type, so the table accepts exactly the operations that the
 * estimator does.
 */
type Operation = BillableOperationRequest['operation'];
/**
 * Sizes count in powers of 1,024, also where a rate is named per GB: one GiB at $0.0230 per
 * GB-month is expected to cost 0.023.
 */
const GiB = 1024 ** 3;
/**
 * The estimator groups digits by the machine's locale, so the expected texts have to do the same:
 * 1000 may read 1,000 or 1.000. Numbers below 1,000 are written out plainly in the table.
 */
const grouped = (count: number) => count.toLocaleString();
/** Takes off what arithmetic with binary fractions adds. */
const exact = (amount: number) => Number(amount.toPrecision(15));
/**
 * Keeps an amount that is missing apart from one that is 0: free Storage Lens metrics show 0, the
 * advanced ones a dash. Small amounts look the way JavaScript prints them, so one GET request at
 * $0.0004 per 1,000 reads 4e-7.
 */
const amountText = (amount: number | undefined) => (amount === undefined ? '–' : exact(amount));

/** Each line as "label; amount; maximum; cadence; explanation". */
const cases: [Operation, region: string, BillableOperationUsage, ...lines: string[]][] = [
  [
    's3-upload',
    'us-east-1',
    { objectCount: 1000, bytes: GiB },
    `S3 write requests; 0.005; –; one-time; ${grouped(1000)} minimum write request(s) at $0.0050 per 1,000; multipart and retries can add requests.`,
    'S3 Standard storage; 0.023; –; monthly; 1.000 GiB at $0.0230 per GB-month, first storage tier.',
  ],
  [
    's3-copy',
    'eu-central-1',
    // A count that was given and cannot be used is not replaced by the other one.
    { objectCount: -5, requestCount: 10, bytes: Number.NaN },
    'S3 write requests; –; –; usage-dependent; Regional rate is $0.0054 per 1,000 requests; final request count is not known yet.',
    'S3 Standard storage; –; –; usage-dependent; Regional rate is $0.0245 per GB-month; selected byte size is not available.',
  ],
  [
    'site-deploy',
    'xx-test-1',
    { objectCount: 3 },
    'S3 requests and storage; –; –; usage-dependent; No verified regional rate is bundled for xx-test-1; review the official price page before continuing.',
    'CloudFront delivery after deploy; –; –; usage-dependent; No setup fee is estimated; viewer requests, data transfer, logging, and origin traffic depend on future traffic.',
  ],
  [
    's3-download',
    'us-east-1',
    { objectCount: -5, requestCount: 10, bytes: GiB / 2 },
    'S3 GET requests; 4e-7; –; one-time; 1 GET request(s) at the bundled us-east-1 request rate; retries and multipart/range behavior can add requests.',
    'Retrieval and data transfer; –; –; usage-dependent; 0.500 GiB; storage class, destination, and account transfer allowances determine retrieval and egress charges.',
  ],
  [
    's3-download',
    '',
    {},
    'S3 GET requests; –; –; usage-dependent; No verified regional GET rate is bundled for the selected region.',
    'Retrieval and data transfer; –; –; usage-dependent; Object size and storage class, destination, and account transfer allowances determine retrieval and egress charges.',
  ],
  [
    's3-object-mutation',
    'sa-east-1',
    { objectCount: 200 },
    'S3 write-category requests; 0.0014; –; one-time; 200 request(s) at the bundled sa-east-1 write-request rate; retries and metadata copy behavior can add requests.',
  ],
  [
    'athena-query',
    '',
    {},
    'Athena data scanned; 0.0000476837158203125; –; one-time; Minimum possible charge shown (10 MB at $5/TB). Actual scanned bytes are unknown and can be much higher.',
  ],
  [
    'athena-query',
    '',
    { queryBytes: 1 },
    'Athena data scanned; 0.0000476837158203125; –; one-time; 10.0 billed MB at $5/TB; partitioning and compression can reduce bytes scanned.',
  ],
  [
    'athena-query',
    '',
    { queryBytes: GiB },
    'Athena data scanned; 0.0048828125; –; one-time; 1024.0 billed MB at $5/TB; partitioning and compression can reduce bytes scanned.',
  ],
  [
    'cloudfront-invalidation',
    'global',
    { invalidationPaths: 3 },
    "Invalidation paths; 0; 0.015; one-time; 3 path(s): $0 if covered by the account's first 1,000 paths this month; up to $0.0150 when none remain.",
  ],
  [
    'lambda-invoke',
    'us-east-1',
    {},
    'Lambda request and duration; 0; 0.0000022833375; one-time; $0 if covered by Free Tier; up to 1 invocation(s) × 0.125 GB × 1s using the base x86 rate. Actual duration and regional tier can differ.',
  ],
  [
    's3-global-search',
    'us-east-1',
    { requestCount: 500 },
    'S3 LIST requests; –; 0.0025; one-time; Up to 500 estimated LIST-category requests at the bundled us-east-1 rate. Accounts with more buckets can require more requests.',
  ],
  [
    's3-global-search',
    'us-east-1',
    {},
    'S3 LIST requests; –; –; usage-dependent; Regional LIST-category rate is $0.0050 per 1,000 requests; the bucket count is not known until the search starts.',
  ],
  [
    's3-cost-scan',
    '',
    { requestCount: 2000, cloudWatchMetrics: 3200, cloudWatchMetricPages: 2.7 },
    `S3 LIST requests; –; 0.014; one-time; Up to ${grouped(2000)} requests (a hard cap) at $0.0070 per 1,000 (sa-east-1), the highest bundled regional rate of any region, because the scan reads buckets in every region.`,
    `CloudWatch GetMetricData metrics; –; 0.064; one-time; Up to ${grouped(3200)} metrics requested, on up to 2 pages of results (each page bills its metrics again), at $0.01 per 1,000 (GetMetricData has no free tier; US East rate, some Regions charge slightly more).`,
  ],
  [
    's3-cost-scan',
    'sa-east-1',
    { requestCount: 100, scanRegions: ['us-east-1', ' EU-WEST-1'], cloudWatchMetricPages: 0 },
    "S3 LIST requests; –; 0.00054; one-time; Up to 100 requests (a hard cap) at $0.0054 per 1,000 (eu-west-1), the highest bundled regional rate among the scanned buckets' regions.",
    'CloudWatch GetMetricData metrics; –; 0; one-time; Up to 0 metrics requested, on up to 1 page of results (each page bills its metrics again), at $0.01 per 1,000 (GetMetricData has no free tier; US East rate, some Regions charge slightly more).',
  ],
  [
    's3-folder-compare',
    '',
    { requestCount: 100, scanRegions: ['us-east-1', 'nowhere'] },
    'S3 LIST requests; –; 0.0007; one-time; Up to 100 LIST requests (1,000 keys per page) at $0.0070 per 1,000 (sa-east-1), the highest bundled regional rate of any region.',
  ],
  [
    's3-private-index',
    'us-east-1',
    { objectCount: 500, bytes: 3 * 1024 ** 2 },
    'S3 LIST and GET requests; 0.0002; 0.0025; one-time; 500 bounded requests; range shown between bundled GET and LIST-category rates because the plan separates them at execution.',
    'Retrieval and transfer; –; –; usage-dependent; 3.0 MiB planned; archive retrieval, KMS, cross-network transfer, and provider egress can add charges.',
  ],
  [
    's3-native-drive',
    'us-east-1',
    {},
    'Background refresh of open folders; 0.003; –; usage-dependent; About 600 LIST requests an hour at most for this drive (each drive has its own limit) while Corvane is open, at $0.0050 per 1,000 (about $0.0030 an hour).',
    'Opening, saving and browsing; –; –; usage-dependent; Each folder you open is listed; each file you open is downloaded once (GET, retrieval and transfer by storage class); saves, renames and deletes are write requests. Archived objects are never downloaded automatically.',
  ],
  [
    's3-security-scan',
    'us-east-1',
    { objectCount: 500, recurringMonthly: true },
    'S3 reads; 0.0002; –; monthly; 500 minimum object read(s); retrieval charges may apply by storage class.',
  ],
  [
    's3-recovery-drill',
    'us-east-1',
    {},
    'S3 reads; –; –; usage-dependent; Regional GET rate is $0.00040 per 1,000 requests; object count is unknown.',
  ],
  [
    's3-restore',
    'us-east-1',
    { retrievalTier: 'Bulk' },
    "Archive retrieval and temporary copy; –; –; usage-dependent; Bulk retrieval from the object's archive class; exact request, per-GB retrieval, and temporary storage rates require object class and restore duration.",
  ],
  [
    's3-storage-lens',
    'us-east-1',
    {},
    'Free metrics; 0; –; monthly; Free Storage Lens metrics have no charge; no advanced metrics are enabled by this change.',
  ],
  [
    's3-storage-lens',
    'us-east-1',
    { recurringMonthly: true, objectCount: 12 },
    'Advanced metrics and recommendations; –; –; monthly; Billed per million objects monitored each month (US East (N. Virginia): $0.20 per million for the first 25 billion objects; lower tiers above that). About 12 objects in scope.',
  ],
  [
    's3-vector-import',
    'us-east-1',
    { bytes: 1024 ** 2 },
    'PutVectors upload; –; –; one-time; Unknown number of vector(s) from a 1.0 MiB JSONL file; charged per logical GB uploaded (float32 data, key, and metadata), which is usually smaller than the text file.',
    "Vector storage; –; –; monthly; New vectors add to the index's monthly storage; existing keys are overwritten rather than duplicated.",
  ],
];

// The scan rows hold the least obvious sums. Pages are cut to whole ones and count as at least 1:
// 3,200 metrics on 2.7 pages are 3,200 × 2 = 6,400, which at $0.01 per 1,000 makes 0.064. Requests
// take the highest rate among the scanned Regions, so 100 of them in us-east-1 and eu-west-1 cost
// 100 × 0.0054 / 1,000 = 0.00054. If one Region has no known rate, as with "nowhere", the highest
// of all bundled rates counts: 100 × 0.0070 / 1,000 = 0.0007.
it.each(cases)('prices %s in "%s" with %o', (operation, region, usage, ...lines) => {
  const { costs } = estimateBillableOperation({ operation, region, usage });
  // The fields have to be joined in the order that the table uses. An amount and a maximum can
  // stand side by side: 500 requests of a private index cost between 500 × 0.0004 / 1,000 = 0.0002
  // and 500 × 0.0050 / 1,000 = 0.0025.
  const told = costs.map(({ label, amountUsd, maximumUsd, cadence, explanation }) =>
    [label, amountText(amountUsd), amountText(maximumUsd), cadence, explanation].join('; '),
  );
  // Compares the whole list, so a line that is added, lost or moved fails as much as a changed
  // price.
  expect(told).toEqual(lines);
});

// Spaces and capitals in the given Region do not matter. The word "constructor" is a property that
// every plain object inherits, so a careless lookup would find something under it; it has to count
// as a Region without rates. The kind of pricing depends on the operation too: an Athena query
// stays regional in a Region without S3 rates, and creating a CloudFront distribution is global
// even with none selected.
it.each<[Operation, given: string, region: string, regionPricing: string]>([
  ['s3-upload', ' US-EAST-1 ', 'us-east-1', 'regional'],
  ['s3-upload', '', 'Not selected', 'unavailable'],
  ['s3-upload', 'constructor', 'constructor', 'unavailable'],
  ['athena-query', 'xx-test-1', 'xx-test-1', 'regional'],
  ['cloudfront-create', '', 'Not selected', 'global'],
  ['s3-cost-scan', '', 'All Regions', 'regional'],
])('tells for %s in "%s" the Region %s with %s prices', (operation, given, region, regionPricing) => {
  expect(estimateBillableOperation({ operation, region: given })).toMatchObject({ region, regionPricing });
});

it('adds up the limits of a scan, and of nothing else', () => {
  // The requests cost at most 2,000 × 0.0070 / 1,000 = 0.014 and the metrics 3,200 × 2 × 0.01 /
  // 1,000 = 0.064, together 0.078. The folder comparison has no line for metrics, so its total is
  // the 0.014 alone.
  const usage = { requestCount: 2000, cloudWatchMetrics: 3200, cloudWatchMetricPages: 2 };
  // Goes through the whole catalog, so an operation added later is covered without a change here.
  const totals = [...billableOperationCatalog.keys()].flatMap((operation) => {
    const { totalMaximumUsd } = estimateBillableOperation({ operation, usage });
    // An empty array drops the operation from the result. The pair is wrapped twice because
    // flatMap takes off one level.
    return totalMaximumUsd === undefined ? [] : [[operation, exact(totalMaximumUsd)]];
  });
  // The order is that of the catalog's keys. A total on any further operation would show up as an
  // extra pair and fail.
  expect(totals).toEqual([
    ['s3-cost-scan', 0.078],
    ['s3-folder-compare', 0.014],
  ]);
});

it("names the kind's own IAM actions unless the request brings some", () => {
  const permissionsFor = (permissions: string[]) =>
    estimateBillableOperation({ operation: 's3-copy', permissions }).permissions;
  // An empty list counts as none given. It is truthy in JavaScript, so its length has to be looked
  // at before the kind's own actions can step in.
  expect(permissionsFor([])).toEqual(['s3:GetObject', 's3:PutObject']);
  // Given actions replace the kind's own; the two lists are not merged.
  expect(permissionsFor(['s3:CreateBucket'])).toEqual(['s3:CreateBucket']);
});

// The second name is there because every plain object inherits a property called constructor,
// which must not pass for a known operation.
it.each(['s3-teleport', 'constructor'])('refuses the unknown operation %s', (operation) => {
  // The cast gets a name past the type check that the types rule out, as data from outside them
  // could. Given a string, toThrow asks that the message contains it, so the error has to name the
  // refused operation.
  expect(() => estimateBillableOperation({ operation: operation as Operation })).toThrow(operation);
});
