/*
 * Estimates what an upload costs and how long it takes, by calculation alone and without a
 * request. The cost comes from the price table, the size and the number of files. The time needs
 * two steps: bytesPerSecondSamplesFromHistory turns earlier runs into speeds, and
 * estimateUploadTimeSeconds divides the bytes by their median.
 */
import type { UploadCostEstimate } from '@corvane/bridge/cost/uploadCostEstimate.ts';

/** What an upload estimate leaves out. */
export const COST_ESTIMATE_DISCLAIMER =
  'Estimate only — Standard tier, flat per-GB. Excludes requests, data transfer, retrievals, replication, and KMS. For actual billed costs, see the Cost Explorer panel.';

/**
 * The keys must be lower case, because the Region is lower-cased before the lookup.
 */
const STORAGE_USD_PER_GB_MONTH = new Map([
  ['us-east-1', 0.023],
  ['us-east-2', 0.023],
  ['us-west-2', 0.023],
  ['us-west-1', 0.026],
  ['ca-central-1', 0.025],
  ['eu-west-1', 0.024],
  ['eu-west-2', 0.024],
  ['eu-west-3', 0.025],
  ['eu-central-1', 0.0245],
  ['eu-north-1', 0.0228],
  ['ap-northeast-1', 0.025],
  ['ap-northeast-2', 0.025],
  ['ap-southeast-1', 0.025],
  ['ap-southeast-2', 0.025],
  ['ap-south-1', 0.025],
  ['sa-east-1', 0.0405],
]);
const STORAGE_USD_PER_GB_MONTH_DEFAULT = 0.025;
const PUT_USD_PER_1000_REQUESTS = 0.005;

/**
 * Storage recurs each month, so it stays out of the upfront total: 1024 ** 3 bytes in 1000 files
 * to eu-north-1 give 0.0228 a month and 0.005 once.
 */
export function estimateUploadCost(upload: {
  bytes?: number | undefined;
  fileCount?: number | undefined;
  region?: string | undefined;
}): UploadCostEstimate {
  const bytes = wholeNumber(upload.bytes);
  const fileCount = wholeNumber(upload.fileCount);
  const region = (upload.region ?? '').toLowerCase();
  const storagePricePerGbMonth = STORAGE_USD_PER_GB_MONTH.get(region) ?? STORAGE_USD_PER_GB_MONTH_DEFAULT;
  // Counts one request for each file, whatever its size.
  const putRequestsUsd = (fileCount / 1000) * PUT_USD_PER_1000_REQUESTS;
  return {
    region,
    bytes,
    fileCount,
    storageMonthlyUsd: (bytes / 1024 ** 3) * storagePricePerGbMonth,
    putRequestsUsd,
    totalUpfrontUsd: putRequestsUsd,
    storagePricePerGbMonth,
    disclaimer: COST_ESTIMATE_DISCLAIMER,
  };
}

function wholeNumber(value: number | undefined): number {
  // A missing value and NaN become 0 before the rounding, and a negative number is raised to 0.
  return Math.max(0, Math.floor(value || 0));
}

/** What is looked at of an earlier run. */
interface FinishedRun {
  status: string;
  bytesTransferred?: number | null | undefined;
  durationMs?: number | null | undefined;
}

/** How fast earlier runs were, as far as they went well and had something to transfer. */
export function bytesPerSecondSamplesFromHistory(runs: readonly FinishedRun[]): number[] {
  // flatMap drops a run that answers an empty list and keeps the plain number of the others.
  return runs.flatMap(({ status, bytesTransferred, durationMs }) => {
    const tells = status === 'success' && bytesTransferred && bytesTransferred > 0;
    return tells && durationMs && durationMs > 0 ? bytesTransferred / (durationMs / 1000) : [];
  });
}

/** How many seconds an upload takes at the usual speed, the median; undefined when no earlier run tells. */
export function estimateUploadTimeSeconds(
  bytes: number,
  bytesPerSecondSamples: readonly number[],
): number | undefined {
  if (!Number.isFinite(bytes) || bytes <= 0) return 0;
  // The filter makes a new array, so sorting it leaves the caller's list alone.
  const speeds = bytesPerSecondSamples
    .filter((speed) => Number.isFinite(speed) && speed > 0)
    .sort((one, other) => one - other);
  // Three speeds give index 1 twice, four give 1 and 2. None gives -1 and 0, both undefined, and
  // so is the result.
  const middle = speeds.length / 2;
  const [slower, faster] = [speeds[Math.ceil(middle) - 1], speeds[Math.floor(middle)]];
  return slower && faster && bytes / ((slower + faster) / 2);
}
