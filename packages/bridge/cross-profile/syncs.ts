import { ask, event, packed, request } from '../declare.ts';

type PairingId = string;
type RunId = string;

/** Saved pairings of two places that are kept alike; the guard judges the destination's profile. */
export const crossProfileSyncRequests = {
  crossProfileSyncListProfiles: ask('crossProfileSync:listProfiles', 'reads'),
  crossProfileSyncSaveProfile: request('crossProfileSync:saveProfile', 'reads'),
  crossProfileSyncDeleteProfile: request<PairingId>('crossProfileSync:deleteProfile', 'reads'),
  crossProfileSyncPreview: request('crossProfileSync:preview', 'reads'),
  crossProfileSyncStart: request<PairingId>('crossProfileSync:start', 'checked'),
  crossProfileSyncCancel: request<RunId>('crossProfileSync:cancel', 'reads'),
  /** Lists the runs of every pairing when none is named. */
  crossProfileSyncListRuns: packed(
    'crossProfileSync:listRuns',
    'reads',
    (pairingId?: PairingId) => pairingId,
  ),
  crossProfileSyncGetRun: request<RunId>('crossProfileSync:getRun', 'reads'),
};

export interface CrossProfileSyncRun {
  id: string;
  profileId: PairingId;
  trigger: 'manual' | 'schedule';
  status:
    | 'queued'
    | 'comparing'
    | 'syncing'
    | 'deleting'
    | 'canceling'
    | 'completed'
    | 'completed-with-errors'
    | 'blocked'
    | 'failed'
    | 'canceled'
    | 'interrupted';
  createdAt: string;
  updatedAt: string;
  startedAt?: string;
  completedAt?: string;
  childTransferJobIds: string[];
  copiedObjects: number;
  deletedObjects: number;
  failedObjects: number;
  warnings: string[];
  plan?: CrossProfileSyncPlan;
  error?: string;
}

/** What a comparison of both sides has found. */
export interface CrossProfileSyncPlan {
  /** Absent for a pairing that is not saved. */
  profileId?: PairingId;
  comparedAt: string;
  sourceObjects: number;
  destinationObjects: number;
  matchedObjects: number;
  copyObjects: number;
  updateObjects: number;
  deleteObjects: number;
  copyBytes: number;
  deleteBytes: number;
  scannedObjects: number;
  truncated: boolean;
  canApply: boolean;
  blockers: string[];
  warnings: string[];
  sample: { relativeKey: string; action: 'copy' | 'update' | 'delete'; size: number }[];
}

export const crossProfileSyncEvents = {
  /** Brings the whole run after each change. */
  onCrossProfileSyncProgress: event<CrossProfileSyncRun>('crossProfileSync:progress'),
};
