/** What people call the storage classes; one that is not here goes by its own name. */
export const storageClassLabels: Readonly<Record<string, string>> = {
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
