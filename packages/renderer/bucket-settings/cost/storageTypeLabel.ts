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
