import type { StorageType } from './storagePrices.ts';

const storageTypes: Record<string, StorageType> = {
  STANDARD_IA: 'StandardIAStorage',
  ONEZONE_IA: 'OneZoneIAStorage',
  REDUCED_REDUNDANCY: 'ReducedRedundancyStorage',
  INTELLIGENT_TIERING: 'IntelligentTieringFAStorage',
  GLACIER: 'GlacierStorage',
  GLACIER_IR: 'GlacierInstantRetrievalStorage',
  DEEP_ARCHIVE: 'DeepArchiveStorage',
};

/** What is in a storage class is billed as this; as in S3 Standard where the class is not known. */
export function storageTypeOf(storageClass = 'STANDARD'): StorageType {
  return storageTypes[storageClass.toUpperCase()] ?? 'StandardStorage';
}
