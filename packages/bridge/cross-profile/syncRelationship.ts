import type { CrossProfileLocation, CrossProfileTransferOptions } from './transferJob.ts';

/** Two places that are kept alike: the destination follows the source. Times are ISO texts in UTC. */
export interface CrossProfileSyncRelationship {
  /** "sync_" and a random UUID. */
  id: string;
  name: string;
  source: CrossProfileLocation;
  destination: CrossProfileLocation;
  /** "mirror" also deletes at the destination what the source does not have. */
  mode: 'update' | 'mirror';
  strategy: 'auto' | 'direct' | 'relay';
  comparisonMode: 'fast' | 'verified';
  transferOptions: Partial<CrossProfileTransferOptions>;
  /** Whether the relationship's schedule runs. It can be run by hand either way. */
  enabled: boolean;
  scheduleMinutes?: number | undefined;
  nextRunAt?: string | undefined;
  deletePolicy: CrossProfileSyncDeletePolicy;
  /** A comparison looks at no more. */
  maxObjectsPerRun: number;
  createdAt: string;
  updatedAt: string;
  lastRunAt?: string | undefined;
  lastRunStatus?: CrossProfileSyncRun['status'] | undefined;
  lastRunId?: string | undefined;
  lastError?: string | undefined;
}

export interface CrossProfileSyncDeletePolicy {
  enabled: boolean;
  maxDeletesPerRun: number;
  /** Of the destination's objects. */
  maxDeletePercentage: number;
}

/** A relationship as the user has filled it in. What is left out stays as it is, or is as usual. */
export interface CrossProfileSyncInput
  extends Omit<
    Partial<CrossProfileSyncRelationship>,
    'source' | 'destination' | 'deletePolicy' | 'createdAt' | 'updatedAt'
  > {
  source: CrossProfileLocation;
  destination: CrossProfileLocation;
  deletePolicy?: Partial<CrossProfileSyncDeletePolicy> | undefined;
}

export interface CrossProfileSyncRun {
  /** "sync_run_" and a random UUID. */
  id: string;
  /** The id of the run's relationship. */
  profileId: string;
  /** What the relationship was when the run began. Absent in runs of earlier versions. */
  relationship?: Pick<CrossProfileSyncRelationship, 'name' | 'source' | 'destination'> | undefined;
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
  startedAt?: string | undefined;
  completedAt?: string | undefined;
  childTransferJobIds: string[];
  copiedObjects: number;
  deletedObjects: number;
  failedObjects: number;
  warnings: string[];
  plan?: CrossProfileSyncPlan | undefined;
  error?: string | undefined;
}

/** What a comparison of both sides has found. */
export interface CrossProfileSyncPlan {
  /** Absent for a relationship that is not saved. */
  profileId?: string | undefined;
  comparedAt: string;
  sourceObjects: number;
  destinationObjects: number;
  matchedObjects: number;
  copyObjects: number;
  updateObjects: number;
  deleteObjects: number;
  /** Updates of what somebody has changed or added at the destination since the last run. Only a mirror replaces that. */
  editedObjects?: number | undefined;
  /** What stays as somebody has changed or added it there, and is no update. */
  keptObjects?: number | undefined;
  copyBytes: number;
  deleteBytes: number;
  scannedObjects: number;
  truncated: boolean;
  canApply: boolean;
  blockers: string[];
  warnings: string[];
  sample: { relativeKey: string; action: 'copy' | 'update' | 'delete'; size: number }[];
}
