import { browsingRequests, copyEvents } from './browsing.ts';
import { bucketRequests } from './buckets.ts';
import { folderMoveEvents, folderMoveRequests } from './folderMoves.ts';
import { timeTravelEvents, timeTravelRequests } from './timeTravel.ts';
import { toolRequests } from './tools.ts';

export const objectRequests = {
  ...bucketRequests,
  ...browsingRequests,
  ...folderMoveRequests,
  ...timeTravelRequests,
  ...toolRequests,
};

export const objectEvents = { ...copyEvents, ...folderMoveEvents, ...timeTravelEvents };
