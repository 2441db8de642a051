/*
 * Gives the cost lines for deploying and invoking functions. Deployment has no amount to compute,
 * while an invocation is priced from its count, memory and duration, with a default for each that
 * is missing or invalid.
 */
import { LAMBDA_USD_PER_GB_SECOND, LAMBDA_USD_PER_MILLION_REQUESTS } from '../priceList.ts';
import { type CostRules, usageDependent } from './estimate.ts';
import { finiteNonNegative } from './numbers.ts';

export const lambdaCosts = {
  'lambda-deploy': () => [
    {
      label: 'Function deployment',
      amountUsd: 0,
      cadence: 'one-time',
      explanation:
        'No separate create-function fee; code storage beyond the included allowance and future invocations can be charged.',
    },
    usageDependent(
      'Future invocations',
      'Depends on request count, memory, duration, architecture, concurrency, and downstream services.',
    ),
  ],
  'lambda-invoke': ({ usage }) => {
    // A count of 0 is kept, as only undefined falls back to 1.
    const invocations = finiteNonNegative(usage.lambdaInvocations) ?? 1;
    // 512 MB becomes 0.5 GB.
    const gigabytes = (finiteNonNegative(usage.lambdaMemoryMb) ?? 128) / 1024;
    const seconds = (finiteNonNegative(usage.lambdaDurationMs) ?? 1000) / 1000;
    // For 2,000,000 invocations at 512 MB and 200 ms, the maximum is 2 × the request price plus
    // 200,000 GB-seconds × the duration price.
    return [
      {
        label: 'Lambda request and duration',
        amountUsd: 0,
        maximumUsd:
          (invocations / 1_000_000) * LAMBDA_USD_PER_MILLION_REQUESTS +
          invocations * gigabytes * seconds * LAMBDA_USD_PER_GB_SECOND,
        cadence: 'one-time',
        explanation: `$0 if covered by Free Tier; up to ${invocations} invocation(s) × ${gigabytes} GB × ${seconds}s using the base x86 rate. Actual duration and regional tier can differ.`,
      },
    ];
  },
} satisfies CostRules;
