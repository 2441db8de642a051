type StorageClass = string | undefined;

/** The object must be restored before it can be read. */
export function isArchived(storageClass: StorageClass): boolean {
  return includes(['GLACIER', 'DEEP_ARCHIVE'], storageClass);
}

export function canBeRenamed(storageClass: StorageClass): boolean {
  return !includes(['GLACIER', 'DEEP_ARCHIVE', 'GLACIER_IR', 'DEEP_ARCHIVE_ACCESS'], storageClass);
}

/** Intelligent-Tiering may have archived it. */
export function canBeRestored(storageClass: StorageClass): boolean {
  return includes(['GLACIER', 'DEEP_ARCHIVE', 'INTELLIGENT_TIERING'], storageClass);
}

/** Whether S3 Select reads this kind of file. */
export function canBeQueried(key: string): boolean {
  return /\.(csv|json|jsonl|parquet)$/i.test(key);
}

function includes(classes: string[], storageClass: StorageClass): boolean {
  return storageClass !== undefined && classes.includes(storageClass);
}
