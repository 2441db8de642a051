/*
 * Prices an Athena query by the bytes it scans, and shows creating a Glue catalog as free. Neither
 * rule looks at the Region.
 */
import { ATHENA_USD_PER_TB } from '../priceList.ts';
import type { CostRules } from './estimate.ts';
import { bytesToTiB, finiteNonNegative, inMiB } from './numbers.ts';

/** Athena bills a query as if it had read at least this much. */
const leastBilled = 10 * 1024 ** 2;

export const analyticsCosts = {
  'athena-query': ({ usage }) => {
    // Stays undefined when unknown, so that the text can tell a mere minimum from a known size of
    // 0.
    const scanned = finiteNonNegative(usage.queryBytes);
    // One byte is billed as 10 MiB: 10 / 1,048,576 TiB at $5 is about $0.0000477. For 1 GiB the
    // minimum no longer matters: 5 / 1,024 is $0.0048828125.
    const billed = Math.max(leastBilled, scanned ?? 0);
    return [
      {
        label: 'Athena data scanned',
        amountUsd: bytesToTiB(billed) * ATHENA_USD_PER_TB,
        cadence: 'one-time',
        explanation:
          scanned === undefined
            ? `Minimum possible charge shown (10 MB at $${ATHENA_USD_PER_TB}/TB). Actual scanned bytes are unknown and can be much higher.`
            : `${inMiB(billed)} billed MB at $${ATHENA_USD_PER_TB}/TB; partitioning and compression can reduce bytes scanned.`,
      },
    ];
  },
  'glue-catalog-create': () => [
    {
      label: 'Glue Data Catalog',
      amountUsd: 0,
      cadence: 'one-time',
      explanation:
        'Creation request itself is shown as $0; metadata beyond the included allowance and optional crawlers/statistics are usage-priced.',
    },
  ],
} satisfies CostRules;
