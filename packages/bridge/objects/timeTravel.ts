/*
 * Declares the calls that list, preview, download and restore earlier states of versioned buckets,
 * and one progress event. Each request pairs its channel with 'reads' or 'changes'; planning a
 * restore already counts as a change.
 */
import { event, request } from '../declare.ts';

/** Versioned buckets as they were at an earlier moment, and the way back there. */
export const timeTravelRequests = {
  timeTravelListTimeline: request('timeTravel:listTimeline', 'reads'),
  timeTravelListAtTimestamp: request('timeTravel:listAtTimestamp', 'reads'),
  timeTravelPreviewAtVersion: request('timeTravel:previewAtVersion', 'reads'),
  timeTravelDownloadAtVersion: request('timeTravel:downloadAtVersion', 'reads'),
  timeTravelPlanRestore: request('timeTravel:planRestore', 'changes'),
  timeTravelExecuteRestore: request('timeTravel:executeRestore', 'changes'),
  timeTravelRestoreSingleObject: request('timeTravel:restoreSingleObject', 'changes'),
  timeTravelRunRecoveryDrill: request('timeTravel:runRecoveryDrill', 'reads'),
  versionDiffGetVersionText: request('versionDiff:getVersionText', 'reads'),
};

/**
 * The bucket's name comes with each event, so that a listener can tell progress in different
 * buckets apart.
 */
export const timeTravelEvents = {
  onTimeTravelRestoreProgress: event<{ bucketName: string; done: number; total: number }>(
    'timeTravel:restoreProgress',
  ),
};
