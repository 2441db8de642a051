export { registerCatalog } from './catalog/registerCatalog.ts';
export { registerLakehouse } from './lakehouse/registerLakehouse.ts';
export { registerQueries } from './queries/registerQueries.ts';
export { registerCosts } from './registerCosts.ts';
export { registerS3QueryIPCHandlers } from './select/registerS3Queries.ts';
export { ALL_STORAGE_TYPES, getPricePerGB, type StorageType } from './storagePrices.ts';
export { storageTypeOf } from './storageTypeOf.ts';
export { registerTables } from './tables/registerTables.ts';
export {
  bytesPerSecondSamplesFromHistory,
  COST_ESTIMATE_DISCLAIMER,
  estimateUploadCost,
  estimateUploadTimeSeconds,
} from './uploadEstimate.ts';
