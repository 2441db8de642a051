import type { PrefixMoveRequestEstimate } from '@corvane/bridge/objects/folderMovePlan.ts';
import { estimateBillableOperation, type OperationKind } from '../../cost/index.ts';

/** What the requests of a move cost in USD; nothing is known in a Region without rates. */
export function prefixMoveRequestCost(
  { putClassRequests, getClassRequests }: PrefixMoveRequestEstimate,
  region: string,
) {
  const put = priceOf('s3-copy', putClassRequests, region);
  const get = priceOf('s3-download', getClassRequests, region);
  return { put, get, total: put === undefined || get === undefined ? undefined : put + get };
}

function priceOf(operation: OperationKind, requestCount: number, region: string): number | undefined {
  return estimateBillableOperation({ operation, region, usage: { requestCount } }).costs[0]?.amountUsd;
}
