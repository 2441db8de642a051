const labels: Readonly<Record<string, string>> = {
  STANDARD: 'Standard',
  STANDARD_IA: 'Standard-IA',
  ONEZONE_IA: 'One Zone-IA',
  INTELLIGENT_TIERING: 'Intelligent-Tiering',
  GLACIER: 'Glacier Flexible',
  GLACIER_IR: 'Glacier Instant',
  DEEP_ARCHIVE: 'Glacier Deep Archive',
  REDUCED_REDUNDANCY: 'Reduced Redundancy',
  EXPRESS_ONEZONE: 'Express One Zone',
};

/** What people call a storage class. One that only some servers know goes by its own name. */
export function storageClassLabel(storageClass: string): string {
  return labels[storageClass] ?? storageClass;
}
