import type { Versioning, VersioningStatus } from '../bucket-settings/versions.ts';
import { event, request } from '../declare.ts';
import type { Answer, CodedFailure } from '../failure.ts';
import type { HistoryScan, Moment } from './timeTravel.ts';

/** A key that gets back the version which it had at the moment. */
export interface PlannedRestore {
  key: string;
  /** In bytes. */
  size?: number | undefined;
}

/** The keys of a plan, by what is to be done with them. */
export interface PlannedKeys {
  /** A past version is copied over what is there now. */
  toRestore: string[];
  /** They did not exist at the moment, and get a delete marker. */
  toDelete: string[];
}

/** What brings a bucket or a folder back to how it was. */
export interface RestorePlan extends HistoryScan {
  restoreCount: number;
  /** The first of them by name. */
  toRestore: PlannedRestore[];
  deleteCount: number;
  /** The first of them by name. */
  toDelete: string[];
  unchanged: number;
  unchangedFolderMarkers: number;
  /** They existed neither at the moment nor now. */
  alreadyAbsent: number;
  /**
   * They exist now, and may have at the moment too: rules remove old versions after so many days. They are left as they
   * are.
   */
  uncertain?: { count: number; afterDays: number; sampleKeys: string[] } | undefined;
  /** Why the rules that remove old versions could not be read. Then all keys without a past version are deleted. */
  rulesUnknown?: string | undefined;
  versioningStatus: Versioning;
  mfaDelete: VersioningStatus['mfaDelete'];
}

/** What could not be written, and why. */
export interface RestoreFailure {
  key: string;
  action: 'copy' | 'delete';
  error: string;
  code: string;
}

/** What became of a restore. `success` says that nothing failed, and the window has an answer either way. */
export interface RestoreOutcome {
  success: boolean;
  restored: number;
  deleted: number;
  failedCount: number;
  /** The first of them. */
  failed: RestoreFailure[];
  /** What some of the restored objects lack of their past versions: the first of them. */
  lacking: { key: string; lacks: string }[];
  lackingCount: number;
}

/** A look whether the versions that a restore needs can be copied. */
export interface RecoveryDrill {
  /** All that were looked at can. */
  ready: boolean;
  /** How many were looked at. */
  sampled: number;
  restoreCount: number;
  deleteCount: number;
  /** What is there now stays in the history. */
  reversibleWrites: boolean;
  failures: { key: string; error: string; code: string }[];
}

/** The way back to an earlier moment. */
export const restoreRequests = {
  /** `keys` is the JSON text of `PlannedKeys`: all keys of the plan, which can be very many. */
  timeTravelPlanRestore: request<Moment, Answer<RestorePlan & { keys: Blob }>>(
    'timeTravel:planRestore',
    'changes',
  ),
  /** Does what was reviewed, and reports what is due for something else by now. */
  timeTravelExecuteRestore: request<
    Moment & {
      confirm: true;
      keys: PlannedKeys;
      /** As the plan told it: while it is suspended, a restore destroys what is there now. */
      versioningStatus: Versioning;
    },
    RestoreOutcome | CodedFailure
  >('timeTravel:executeRestore', 'changes'),
  timeTravelRunRecoveryDrill: request<Moment & { sampleSize?: number | undefined }, Answer<RecoveryDrill>>(
    'timeTravel:runRecoveryDrill',
    'reads',
  ),
};

export const restoreEvents = {
  onTimeTravelRestoreProgress: event<{ bucketName: string; done: number; total: number }>(
    'timeTravel:restoreProgress',
  ),
};
