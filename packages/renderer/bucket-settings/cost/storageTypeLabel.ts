const abbreviations = [
  ['IntelligentTiering', 'IT '],
  ['Storage', ''],
  ['GlacierInstantRetrieval', 'Glacier IR'],
  ['DeepArchive', 'Deep Archive'],
  ['StandardIA', 'Standard-IA'],
  ['OneZoneIA', 'One Zone-IA'],
  ['ReducedRedundancy', 'RRS'],
] as const;

/** A short name for a storage type of CloudWatch, such as "One Zone-IA" for "OneZoneIAStorage". */
export function storageTypeLabel(storageType: string): string {
  return abbreviations.reduce((label, [long, short]) => label.replace(long, short), storageType);
}

const fullNames: Partial<Record<string, string>> = {
  IntelligentTieringFAStorage: 'Intelligent-Tiering, Frequent Access',
  IntelligentTieringIAStorage: 'Intelligent-Tiering, Infrequent Access',
  IntelligentTieringAAStorage: 'Intelligent-Tiering, Archive Access',
  IntelligentTieringAIAStorage: 'Intelligent-Tiering, Archive Instant Access',
  IntelligentTieringDAAStorage: 'Intelligent-Tiering, Deep Archive Access',
  GlacierInstantRetrievalStorage: 'Instant Retrieval',
  ReducedRedundancyStorage: 'Reduced Redundancy',
};

/** What AWS calls a storage type whose short name few would understand. */
export function storageTypeName(storageType: string): string | undefined {
  return fullNames[storageType];
}
