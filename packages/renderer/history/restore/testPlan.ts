import type { RestorePlan } from '@corvane/bridge/history/restore.ts';

/** For tests: two objects come back, and one goes. */
export const testPlan: RestorePlan = {
  planId: 'plan-1',
  restoreCount: 2,
  toRestore: ['trips/a.jpg', 'trips/b.jpg'].map((key) => ({ key, size: 2048 })),
  sameContentCount: 0,
  deleteCount: 1,
  toDelete: ['trips/new.jpg'],
  unchanged: 5,
  unchangedFolderMarkers: 1,
  alreadyAbsent: 2,
  totalScanned: 20,
  truncated: false,
  versioningStatus: 'Enabled',
  mfaDelete: 'Disabled',
};
