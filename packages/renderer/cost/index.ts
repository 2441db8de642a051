export type {
  BillableCostLine,
  BillableOperationEstimate,
  BillableOperationRequest,
  BillableOperationUsage,
} from './estimator/estimate.ts';
export { estimateBillableOperation } from './estimator/estimateBillableOperation.ts';
export {
  formatLifecycleUsd,
  formatPropertiesUsd,
  formatUsd,
  formatUsdCeiling,
  formatUsdEstimate,
} from './formatUsd.ts';
export { estimateGetCostByStorageClass, type GetCost, TRANSFER_OUT_USD_PER_GB } from './getCosts.ts';
export { describeTableBucketsError, listAllTableBuckets } from './lakehouse/tableBuckets.ts';
export { openMoneyLeaks } from './openMoneyLeaks.ts';
export { type OperationKind, PRICES_CAPTURED_AT } from './priceList.ts';
export { athenaWorkbenchStore } from './queries/athenaWorkbenchStore.ts';
export { quoteAthenaIdentifier } from './queries/quoteAthenaIdentifier.ts';
export { ResultTable } from './queries/ResultTable.tsx';
export { runAthenaQuery } from './queries/runAthenaQuery.ts';
export {
  BillableOperationContext,
  useBillableOperation,
  useOptionalBillableOperation,
} from './review/BillableOperationContext.ts';
export { BillableOperationProvider } from './review/BillableOperationProvider.tsx';
export type { ConfirmBillableOperation } from './review/reviews.ts';
export { CostScanSuggestion } from './scan-suggestion/CostScanSuggestion.tsx';
export { costScanEstimateText, costScanUsage, estimateCostScan } from './scan-suggestion/costScanEstimate.ts';
export { storageClassCostKind, storageClassGetPricing } from './storageClassCosts.ts';
