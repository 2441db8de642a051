/*
 * Prices operations that read objects. A download gets a request line and a separate line for
 * retrieval and transfer, which has no amount. The security scan and the recovery drill share one
 * function, whose cadence depends on whether the work recurs monthly.
 */
import { type BillableCostLine, type CostRules, nameOf, type Priced, usageDependent } from './estimate.ts';
import { bytesToGiB, finiteNonNegative } from './numbers.ts';

export const readCosts = {
  's3-download': ({ usage, region, rates }) => {
    // The object count goes first, and one request is assumed when neither count is given.
    const count = finiteNonNegative(usage.objectCount ?? usage.requestCount) ?? 1;
    const bytes = finiteNonNegative(usage.bytes);
    // Both forms must read on into the sentence below: "1.000 GiB; storage class, …" or "Object
    // size and storage class, …".
    const size = bytes === undefined ? 'Object size and' : `${bytesToGiB(bytes).toFixed(3)} GiB;`;
    // getCosts.ts finds the first line by its label "S3 GET requests" and reads its amountUsd, so
    // a changed label would leave its prices undefined.
    return [
      rates
        ? {
            label: 'S3 GET requests',
            amountUsd: (count / 1000) * rates.get1000,
            cadence: 'one-time',
            explanation: `${count.toLocaleString()} GET request(s) at the bundled ${region} request rate; retries and multipart/range behavior can add requests.`,
          }
        : usageDependent(
            'S3 GET requests',
            `No verified regional GET rate is bundled for ${nameOf(region)}.`,
          ),
      usageDependent(
        'Retrieval and data transfer',
        `${size} storage class, destination, and account transfer allowances determine retrieval and egress charges.`,
      ),
    ];
  },
  's3-security-scan': objectReads,
  's3-recovery-drill': objectReads,
} satisfies CostRules;

/**
 * A function declaration is hoisted, so the table above can refer to it.
 */
function objectReads({ usage, rates }: Priced): BillableCostLine[] {
  const label = 'S3 reads';
  if (!rates) return [usageDependent(label, 'Regional request pricing is unavailable.')];
  const count = finiteNonNegative(usage.objectCount);
  // No count is assumed here, in contrast to a download: the line quotes the rate and leaves the
  // amount out.
  if (count === undefined)
    return [
      {
        label,
        cadence: usage.recurringMonthly ? 'monthly' : 'usage-dependent',
        explanation: `Regional GET rate is $${rates.get1000.toFixed(5)} per 1,000 requests; object count is unknown.`,
      },
    ];
  return [
    {
      label,
      amountUsd: (count / 1000) * rates.get1000,
      cadence: usage.recurringMonthly ? 'monthly' : 'one-time',
      explanation: `${count.toLocaleString()} minimum object read(s); retrieval charges may apply by storage class.`,
    },
  ];
}
