/*
 * Gathers the requests of the two-pane features by spreading, so of two members with the same name
 * the later silently wins.
 */
import { comparePrefixesRequests } from './comparePrefixes.ts';
import { crossBucketCopyRequests } from './crossBucketCopy.ts';
import { localFolderRequests } from './localFolders.ts';
import { localSyncEvents, localSyncRequests } from './localSync.ts';

export const twoPaneRequests = {
  ...comparePrefixesRequests,
  ...crossBucketCopyRequests,
  ...localSyncRequests,
  ...localFolderRequests,
};

export const twoPaneEvents = localSyncEvents;
