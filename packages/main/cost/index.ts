export { type QueryServices, serviceAsker } from './askService.ts';
export { BATCH_OPERATIONS_PRICING } from './batchOperationsPricing.ts';
export { registerCatalog } from './catalog/registerCatalog.ts';
export { classifyMetricFreshness, pickLatestMs } from './metricFreshness.ts';
export { registerQueries } from './queries/registerQueries.ts';
export { registerS3QueryIPCHandlers } from './select/registerS3Queries.ts';
export { ALL_STORAGE_TYPES, getPricePerGB, type StorageType } from './storagePrices.ts';
export {
  bytesPerSecondSamplesFromHistory,
  COST_ESTIMATE_DISCLAIMER,
  estimateUploadCost,
  estimateUploadTimeSeconds,
} from './uploadEstimate.ts';
