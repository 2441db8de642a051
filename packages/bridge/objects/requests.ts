/*
 * Merges the request tables and event tables of the neighbouring modules into two flat tables, one
 * for calls and one for subscriptions.
 */
import { allAccountsRequests } from './allAccounts.ts';
import { browsingRequests, copyEvents } from './browsing.ts';
import { bucketSearchRequests } from './bucketSearch.ts';
import { createBucketRequests } from './createBucket.ts';
import { emptyBucketEvents, emptyBucketRequests } from './emptyBucket.ts';
import { folderMoveEvents, folderMoveRequests } from './folderMoves.ts';
import { objectTextRequests } from './objectText.ts';

/**
 * A later spread replaces an earlier entry of the same name, without any error at runtime.
 */
export const objectRequests = {
  ...createBucketRequests,
  ...emptyBucketRequests,
  ...allAccountsRequests,
  ...browsingRequests,
  ...folderMoveRequests,
  ...bucketSearchRequests,
  ...objectTextRequests,
};

export const objectEvents = { ...copyEvents, ...emptyBucketEvents, ...folderMoveEvents };
