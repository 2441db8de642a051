import type { InventoryBucketStats } from '@corvane/bridge/local-index/inventory.ts';
import type { ReportFile } from './reportFile.ts';

/** How much is in each class, the largest first. */
export function readStorageClasses({ sql }: ReportFile): InventoryBucketStats['byStorageClass'] {
  return sql.all`
    SELECT coalesce(storage_class, 'UNKNOWN') AS storageClass, count, bytes FROM storage_classes ORDER BY bytes DESC`;
}
