/*
 * Prices operations that write objects. Uploads, folder syncs, copies and site deployments share
 * one path that gives a one-time request line and a monthly storage line, and a deployment adds a
 * line for later delivery. Mutations of objects are priced by requests alone. Each path first
 * checks that the Region has rates and otherwise explains why there is no amount.
 */
import type { S3Rates } from '../priceList.ts';
import {
  type BillableCostLine,
  type BillableOperationUsage,
  type CostRules,
  nameOf,
  type Priced,
  usageDependent,
} from './estimate.ts';
import { bytesToGiB, finiteNonNegative } from './numbers.ts';

export const writeCosts = {
  's3-upload': writeAndStorage,
  's3-folder-sync': writeAndStorage,
  's3-copy': writeAndStorage,
  'site-deploy': (priced) => [
    ...writeAndStorage(priced),
    usageDependent(
      'CloudFront delivery after deploy',
      'No setup fee is estimated; viewer requests, data transfer, logging, and origin traffic depend on future traffic.',
    ),
  ],
  's3-object-mutation': ({ usage, region, rates }) => {
    const label = 'S3 write-category requests';
    if (!rates)
      return [usageDependent(label, `No verified regional request rate is bundled for ${nameOf(region)}.`)];
    // Prefers the request count, as one object may need several requests, and assumes one request
    // when neither count is present.
    const count = finiteNonNegative(usage.requestCount ?? usage.objectCount) ?? 1;
    return [
      {
        label,
        amountUsd: (count / 1000) * rates.put1000,
        cadence: 'one-time',
        explanation: `${count.toLocaleString()} request(s) at the bundled ${region} write-request rate; retries and metadata copy behavior can add requests.`,
      },
    ];
  },
} satisfies CostRules;

/**
 * Handles the Region without rates, so that the function below can rely on having them.
 */
function writeAndStorage({ usage, region, rates }: Priced): BillableCostLine[] {
  if (rates) return estimateWriteAndStorage(usage, rates);
  return [
    usageDependent(
      'S3 requests and storage',
      `No verified regional rate is bundled for ${nameOf(region)}; review the official price page before continuing.`,
    ),
  ];
}

/** What it costs to write objects and to keep them, in a Region with these rates. */
function estimateWriteAndStorage(
  usage: BillableOperationUsage,
  { put1000, storageGbMonth }: S3Rates,
): BillableCostLine[] {
  // The object count goes first here, the reverse of the mutation rule, which makes the result a
  // minimum of one write per object.
  const count = finiteNonNegative(usage.objectCount ?? usage.requestCount);
  // Stays apart from the count: either can be unknown while the other is still priced.
  const bytes = finiteNonNegative(usage.bytes);
  const perThousand = `$${put1000.toFixed(4)} per 1,000`;
  const perMonth = `$${storageGbMonth.toFixed(4)} per GB-month`;
  // With 2,500 objects of 10 GiB together, the lines are 2.5 × put1000 once and 10 ×
  // storageGbMonth each month. A count or size of 0 is known and so priced at 0.
  return [
    count === undefined
      ? usageDependent(
          'S3 write requests',
          `Regional rate is ${perThousand} requests; final request count is not known yet.`,
        )
      : {
          label: 'S3 write requests',
          amountUsd: (count / 1000) * put1000,
          cadence: 'one-time',
          explanation: `${count.toLocaleString()} minimum write request(s) at ${perThousand}; multipart and retries can add requests.`,
        },
    bytes === undefined
      ? usageDependent(
          'S3 Standard storage',
          `Regional rate is ${perMonth}; selected byte size is not available.`,
        )
      : {
          label: 'S3 Standard storage',
          amountUsd: bytesToGiB(bytes) * storageGbMonth,
          cadence: 'monthly',
          explanation: `${bytesToGiB(bytes).toFixed(3)} GiB at ${perMonth}, first storage tier.`,
        },
  ];
}
