import { allAccountsRequests } from './allAccounts.ts';
import { browsingRequests, copyEvents } from './browsing.ts';
import { createBucketRequests } from './createBucket.ts';
import { emptyBucketEvents, emptyBucketRequests } from './emptyBucket.ts';
import { folderMoveEvents, folderMoveRequests } from './folderMoves.ts';
import { toolRequests } from './tools.ts';

export const objectRequests = {
  ...createBucketRequests,
  ...emptyBucketRequests,
  ...allAccountsRequests,
  ...browsingRequests,
  ...folderMoveRequests,
  ...toolRequests,
};

export const objectEvents = { ...copyEvents, ...emptyBucketEvents, ...folderMoveEvents };
