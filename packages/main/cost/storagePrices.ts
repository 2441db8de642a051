/**
 * US dollars for a gigabyte and month, by the names that CloudWatch gives to what buckets hold. New types go to the end:
 * others count on the order.
 */
const DEFAULT_PRICES = {
  StandardStorage: 0.023,
  IntelligentTieringFAStorage: 0.023,
  IntelligentTieringIAStorage: 0.0125,
  IntelligentTieringAAStorage: 0.004,
  // Archive Instant Access, which is no deep archive.
  IntelligentTieringAIAStorage: 0.004,
  StandardIAStorage: 0.0125,
  OneZoneIAStorage: 0.01,
  GlacierStorage: 0.004,
  GlacierInstantRetrievalStorage: 0.004,
  DeepArchiveStorage: 0.00099,
  ReducedRedundancyStorage: 0.024,
  IntelligentTieringDAAStorage: 0.00099,
};

export type StorageType = keyof typeof DEFAULT_PRICES;

/** Everything that a bucket's size is made of. */
export const ALL_STORAGE_TYPES = Object.keys(DEFAULT_PRICES) as readonly StorageType[];

/** Where the prices are others. */
const REGIONAL_PRICING: Record<string, Partial<Record<StorageType, number>>> = {
  'us-west-1': {
    StandardStorage: 0.026,
    StandardIAStorage: 0.0138,
    OneZoneIAStorage: 0.011,
    GlacierStorage: 0.005,
  },
  'ap-south-1': {
    StandardStorage: 0.025,
    StandardIAStorage: 0.0138,
    OneZoneIAStorage: 0.011,
    GlacierStorage: 0.0045,
  },
  'ap-northeast-2': { StandardStorage: 0.025, StandardIAStorage: 0.0138 },
  'ap-southeast-2': { StandardStorage: 0.025, StandardIAStorage: 0.0138 },
  'ap-northeast-1': { StandardStorage: 0.025, StandardIAStorage: 0.0138 },
  'ca-central-1': { StandardStorage: 0.025, StandardIAStorage: 0.0138 },
  'eu-central-1': { StandardStorage: 0.0245, StandardIAStorage: 0.0135 },
  'eu-west-2': { StandardStorage: 0.024, StandardIAStorage: 0.0131 },
  'eu-west-3': { StandardStorage: 0.0245, StandardIAStorage: 0.0135 },
  'sa-east-1': {
    StandardStorage: 0.0405,
    StandardIAStorage: 0.023,
    OneZoneIAStorage: 0.0184,
    GlacierStorage: 0.005,
    DeepArchiveStorage: 0.002,
  },
  'af-south-1': { StandardStorage: 0.025, StandardIAStorage: 0.0138 },
};

/** The list price of a storage type in US dollars for a gigabyte and month. Only a type that is not known has none. */
export function getPricePerGB(region: string | undefined, storageType: StorageType): number;
export function getPricePerGB(region: string | undefined, storageType: string): number | undefined;
export function getPricePerGB(region = '', storageType: string): number | undefined {
  const type = ALL_STORAGE_TYPES.find((known) => known === storageType);
  return type && (REGIONAL_PRICING[region]?.[type] ?? DEFAULT_PRICES[type]);
}
