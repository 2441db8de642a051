import type { Versioning, VersioningStatus } from '../bucket-settings/versions.ts';
import { event, request } from '../declare.ts';
import type { Answer, CodedFailure } from '../failure.ts';
import type { HistoryScan, HistoryScope, Moment } from './timeTravel.ts';

/** How many keys there are of a kind, and the first few. */
interface KeySample {
  count: number;
  sampleKeys: string[];
}

/** What brings a bucket or a folder back to how it was. */
export interface RestorePlan extends HistoryScan {
  /** Names the plan for its execution. The main process keeps the last plan of each window, with all its keys. */
  planId: string;
  /** Keys that get back the version which they had at the moment. */
  restoreCount: number;
  /** The first keys to restore by name, with their sizes in bytes. */
  toRestore: { key: string; size?: number | undefined }[];
  /**
   * How many of them have that content already, such as after an earlier restore. They are copied only where something else
   * about them differs.
   */
  sameContentCount: number;
  /** Keys that did not exist at the moment, and get a delete marker. */
  deleteCount: number;
  /** The first keys to delete by name. */
  toDelete: string[];
  unchanged: number;
  unchangedFolderMarkers: number;
  /** Keys that existed neither at the moment nor now, as far as can be known. */
  alreadyAbsent: number;
  /**
   * Rules remove old versions after so many days, and the moment is longer ago: objects that were deleted since may be missing
   * here.
   */
  forgottenAfterDays?: number | undefined;
  /** Keys left as they are: they have no version from the moment, but a rule may have removed it. */
  uncertain?: KeySample | undefined;
  /** Keys left as they are: written after the moment while the bucket kept no versions, so that the content before is gone. */
  overwritten?: KeySample | undefined;
  /** Keys to restore that were written like that, too. They may get back older content than they had at the moment. */
  outdated?: KeySample | undefined;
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
  /** Keys that were as at the moment already. */
  unchanged: number;
  failedCount: number;
  /** The first failures. */
  failed: RestoreFailure[];
  /** What some of the restored objects lack of their past versions: the first of them. */
  lacking: { key: string; lacks: string }[];
  lackingCount: number;
}

/** A look whether the versions that a restore needs can be copied. */
export interface RecoveryDrill {
  /** All that were looked at can. */
  ready: boolean;
  /** How many keys were looked at. */
  sampled: number;
  restoreCount: number;
  deleteCount: number;
  /** What is there now stays in the history. */
  reversibleWrites: boolean;
  failures: { key: string; error: string; code: string }[];
}

/** The way back to an earlier moment. */
export const restoreRequests = {
  timeTravelPlanRestore: request<Moment, Answer<RestorePlan>>('timeTravel:planRestore', 'reads'),
  /** Does what was reviewed. Keys that somebody has written since are left as they are, and reported. */
  timeTravelExecuteRestore: request<
    Pick<HistoryScope, 'bucketName'> & { planId: string; confirm: true },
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
