/*
 * Hands one registry and one set of services to the registration function of each cost feature:
 * bucket cost, half uploads, bucket metrics, storage class and Cost Explorer. Athena queries and
 * lakehouse tables have registration functions of their own, which are not called from here.
 */
import type { RequestRegistry } from '@corvane/shell';
import { registerBucketCost } from './bucket-cost/registerBucketCost.ts';
import { registerBucketMetrics } from './bucket-metrics/registerBucketMetrics.ts';
import { registerCostExplorer } from './cost-explorer/registerCostExplorer.ts';
import { registerHalfUploads } from './half-uploads/registerHalfUploads.ts';
import type { CostServices } from './services.ts';
import { registerStorageClass } from './storage-class/registerStorageClass.ts';

/** Answers the window's requests for what storage costs, and for what makes it cheaper. */
export function registerCosts(requests: RequestRegistry, services: CostServices): void {
  registerBucketCost(requests, services);
  registerHalfUploads(requests, services);
  registerBucketMetrics(requests, services);
  registerStorageClass(requests, services);
  registerCostExplorer(requests, services);
}
