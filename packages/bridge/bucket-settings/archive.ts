import { request } from '../declare.ts';
import type { Answer } from '../failure.ts';
import type { ObjectAddress, VersionedAddress } from '../objects/browsing.ts';
import type { BulkReply, CountedRun, FailedObject, ObjectKeys } from './bulk.ts';

/** The storage classes whose objects can be read only once they are restored. */
export const archiveClasses: readonly string[] = ['GLACIER', 'DEEP_ARCHIVE'];

/** The storage classes whose objects may have to be restored. Of the last, only some: no listing tells which. */
export const restorableClasses: readonly string[] = [...archiveClasses, 'INTELLIGENT_TIERING'];

/** How fast, and how dear, an object comes back from the archive. */
export type RestoreTier = 'Standard' | 'Bulk' | 'Expedited';

/** Objects of Intelligent-Tiering come back for good, and cannot do so "Expedited". */
export type RestoreMode = 'glacier' | 'intelligent-tiering';

export interface RestoreChoice {
  tier: RestoreTier;
  restoreMode?: RestoreMode | undefined;
  /** How long the copy is there, from 1 to 365. Not with Intelligent-Tiering. */
  days?: number | undefined;
}

export type RestoreState =
  | { state: 'in-progress' | 'not-restored' }
  | {
      state: 'restored';
      /** As S3 writes it, such as "Wed, 21 Oct 2026 07:28:00 GMT". */
      expiresAt: string;
    }
  | { state: 'not-glacier'; reason: string };

export interface RestorableObject {
  key: string;
  /** In bytes. */
  size: number;
  storageClass: string;
  /** ISO text in UTC. */
  lastModified?: string | undefined;
}

/** Refusals after which there is nothing to do: S3 restores the object already, or it can be read without that. */
export const settledRestoreCodes = ['RestoreAlreadyInProgress', 'ObjectAlreadyInActiveTierError'] as const;

export interface BulkRestoreOutcome {
  /** Whether none failed. */
  success: boolean;
  initiatedCount: number;
  alreadyRestoredCount: number;
  failed: FailedObject[];
}

/** The group `glacier`: the way back from the archive. */
export const glacierRequests = {
  initiateRestore: request<
    VersionedAddress & RestoreChoice,
    Answer<ObjectAddress & RestoreChoice & { restoreMode: RestoreMode; alreadyRestored: boolean }>
  >('glacier:initiateRestore', 'changes'),
  getRestoreStatus: request<
    VersionedAddress,
    Answer<ObjectAddress & { storageClass: string; restore: RestoreState }>
  >('glacier:getRestoreStatus', 'reads'),
  initiateBulkRestore: request<ObjectKeys & CountedRun & RestoreChoice, BulkReply<BulkRestoreOutcome>>(
    'glacier:initiateBulkRestore',
    'changes',
  ),
  listRestorableObjects: request<
    { bucketName: string; prefix?: string | undefined; maxKeys?: number | undefined },
    Answer<{ objects: RestorableObject[]; truncated: boolean }>
  >('glacier:listRestorableObjects', 'reads'),
};
