import { estimateBillableOperation } from './estimator/estimateBillableOperation.ts';
import { storageClassGetPricing } from './storageClassCosts.ts';

/** In dollars, for each GiB that leaves AWS. */
export const TRANSFER_OUT_USD_PER_GB = 0.09;

/** What is read of the objects of one storage class. */
interface Reads {
  requests: number;
  bytes: number;
}

export interface GetCost {
  /** All of it together; absent, as the requests' part is, when the Region's prices are not known. */
  usd: number | undefined;
  requestsUsd: number | undefined;
  retrievalUsd: number;
  transferUsd: number;
}

/** What it costs to read objects, by the name of their storage class. */
export function estimateGetCostByStorageClass(
  byStorageClass: Readonly<Record<string, Reads>>,
  region: string,
): GetCost {
  const per1000 = getRequestCostUsd(region, 1000);
  const sum = { requests: 0, retrieval: 0, transfer: 0 };
  for (const [name, { requests, bytes }] of Object.entries(byStorageClass)) {
    const { getMultiplier, retrievalUsdPerGb } = storageClassGetPricing(name);
    const gigabytes = bytes / 1024 ** 3;
    sum.requests += (requests / 1000) * (per1000 ?? 0) * getMultiplier;
    sum.retrieval += gigabytes * retrievalUsdPerGb;
    sum.transfer += gigabytes * TRANSFER_OUT_USD_PER_GB;
  }
  const isPriced = per1000 !== undefined;
  return {
    usd: isPriced ? sum.requests + sum.retrieval + sum.transfer : undefined,
    requestsUsd: isPriced ? sum.requests : undefined,
    retrievalUsd: sum.retrieval,
    transferUsd: sum.transfer,
  };
}

/** The price of so many GET requests at a Region's standard rate; undefined when that is not known. */
function getRequestCostUsd(region: string, count: number): number | undefined {
  const { costs } = estimateBillableOperation({
    operation: 's3-download',
    region,
    usage: { requestCount: count },
  });
  return costs.find(({ label }) => label === 'S3 GET requests')?.amountUsd;
}
