import { estimateBillableOperation } from '../../cost/index.ts';
import { CONTINUOUS_PAGE_SIZE, LOAD_ALL_OBJECT_CAP } from '../listing/continuousListing.ts';

/** Whether a whole folder is being loaded, or the user is asked first. */
export type LoadAllState = 'idle' | 'confirm' | 'running';

/** What loading the rest of a folder takes at most. */
export interface LoadAllEstimate {
  maxRequests: number;
  /** Loading stops there. */
  maxObjects: number;
  /** Absent when no price is known. */
  maxUsd: number | undefined;
  /** The rest comes from the local index, and costs nothing. */
  local: boolean;
}

interface LoadAllInput {
  loaded: number;
  knownTotal?: number | undefined;
  local: boolean;
  region: string;
  pageSize?: number;
  cap?: number;
}

/** Estimates what loading the rest of a folder takes. How much that is, only the local index knows. */
export function estimateLoadAll({
  loaded,
  knownTotal,
  local,
  region,
  pageSize = CONTINUOUS_PAGE_SIZE,
  cap = LOAD_ALL_OBJECT_CAP,
}: LoadAllInput): LoadAllEstimate {
  const maxObjects = Math.max(loaded, Math.min(cap, knownTotal ?? cap));
  if (local) return { maxRequests: 0, maxObjects, maxUsd: 0, local };
  const maxRequests = Math.ceil((maxObjects - loaded) / Math.max(1, pageSize));
  return { maxRequests, maxObjects, maxUsd: listRequestCostUsd(region, maxRequests), local };
}

/** The highest price of so many LIST requests; undefined when the Region has no known one. */
export function listRequestCostUsd(region: string, count: number): number | undefined {
  if (!region || !Number.isFinite(count) || count < 0) return undefined;
  const { costs } = estimateBillableOperation({
    operation: 's3-global-search',
    region,
    usage: { requestCount: count },
  });
  return costs.find(({ label }) => label === 'S3 LIST requests')?.maximumUsd;
}
