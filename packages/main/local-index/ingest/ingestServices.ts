import type { S3Client } from '@aws-sdk/client-s3';
import type { InventoryProgress } from '@corvane/bridge/local-index/inventory.ts';
import type { Transfers } from '../../transfers/index.ts';
import type { InventoryDb } from '../database/inventoryDb.ts';

export interface IngestServices {
  db: InventoryDb;
  client: S3Client;
  openFetcher: Transfers['openFetcher'];
  /** Tells which keys the inventory lists, which only its configuration knows. */
  readPrefix(): Promise<string>;
  signal: AbortSignal;
  tell(progress: Omit<InventoryProgress, 'runId' | 'bucket' | 'inventoryId'>): void;
}
