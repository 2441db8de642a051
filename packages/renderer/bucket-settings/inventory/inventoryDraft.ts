import type { InventoryChoice } from '@corvane/bridge/bucket-settings/inventory.ts';

/** What the user fills in for an inventory. */
export interface InventoryDraft {
  id: string;
  bucket: string;
  prefix: string;
  frequency: 'Daily' | 'Weekly';
  format: 'CSV' | 'ORC' | 'Parquet';
  isEnabled: boolean;
}

export const emptyInventoryDraft: InventoryDraft = {
  id: '',
  bucket: '',
  prefix: '',
  frequency: 'Daily',
  format: 'CSV',
  isEnabled: true,
};

/** What a new inventory tells of each object. */
const INVENTORY_OPTIONAL_FIELDS = ['Size', 'LastModifiedDate', 'StorageClass', 'ETag'];

export type NewInventory = ReturnType<typeof toInventory>;

/** The inventory that the user wants: of all objects and their versions. */
export function toInventory({ bucket, prefix, frequency, format, isEnabled }: InventoryDraft) {
  return {
    destination: { bucket: bucket.trim(), format, ...(prefix && { prefix }) },
    isEnabled,
    includedObjectVersions: 'All',
    schedule: { frequency },
    optionalFields: INVENTORY_OPTIONAL_FIELDS,
  } satisfies InventoryChoice;
}
