/** How reading an object of a storage class is charged. */
type StorageClassCostKind = 'standard' | 'retrieval-fee' | 'intelligent-tiering' | 'archived' | 'unknown';

interface GetPricing {
  /** A GET request's price, as a multiple of the Region's standard one. */
  getMultiplier: number;
  /** In dollars for each GiB. */
  retrievalUsdPerGb: number;
}

const kinds = new Map<string, StorageClassCostKind>([
  ['', 'standard'],
  ['STANDARD', 'standard'],
  ['REDUCED_REDUNDANCY', 'standard'],
  ['EXPRESS_ONEZONE', 'standard'],
  ['STANDARD_IA', 'retrieval-fee'],
  ['ONEZONE_IA', 'retrieval-fee'],
  ['GLACIER_IR', 'retrieval-fee'],
  ['INTELLIGENT_TIERING', 'intelligent-tiering'],
  ['GLACIER', 'archived'],
  ['DEEP_ARCHIVE', 'archived'],
  ['ARCHIVE_ACCESS', 'archived'],
  ['DEEP_ARCHIVE_ACCESS', 'archived'],
]);

const standardPricing: GetPricing = { getMultiplier: 1, retrievalUsdPerGb: 0 };
const pricings = new Map<string, GetPricing>([
  ['STANDARD_IA', { getMultiplier: 2.5, retrievalUsdPerGb: 0.01 }],
  ['ONEZONE_IA', { getMultiplier: 2.5, retrievalUsdPerGb: 0.01 }],
  ['GLACIER_IR', { getMultiplier: 25, retrievalUsdPerGb: 0.03 }],
]);

export function storageClassCostKind(storageClass = ''): StorageClassCostKind {
  return kinds.get(storageClass.toUpperCase()) ?? 'unknown';
}

export function storageClassGetPricing(storageClass = ''): GetPricing {
  return pricings.get(storageClass.toUpperCase()) ?? standardPricing;
}
