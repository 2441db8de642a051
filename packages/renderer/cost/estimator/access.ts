/*
 * Makes the cost lines for S3 Access Grants calls and for requests to S3-compatible servers, both
 * without an amount because no rate is known. An unusable or missing request count is told as 1,
 * whereas a given 0 stays 0.
 */
import { type CostRules, usageDependent } from './estimate.ts';
import { finiteNonNegative } from './numbers.ts';

export const accessCosts = {
  's3-access-grants': ({ usage }) => [
    usageDependent(
      'S3 Access Grants requests',
      `${(finiteNonNegative(usage.requestCount) ?? 1).toLocaleString()} Access Grants API request(s). AWS publishes request-based pricing in the selected pricing table; a verified numeric regional rate is not embedded, so review the linked live price before continuing.`,
    ),
  ],
  's3-compatible-request': ({ usage }) => [
    usageDependent(
      'Provider API request',
      `${finiteNonNegative(usage.requestCount) ?? 1} ListBuckets-compatible request(s). Corvane cannot infer this provider's contract, free allowance, egress, or request price from a custom endpoint.`,
    ),
  ],
} satisfies CostRules;
