/*
 * Merges the requests about past states of buckets and objects into one object, and passes the
 * restore events on as they are.
 */
import { pastVersionRequests } from './pastVersions.ts';
import { restoreEvents, restoreRequests } from './restore.ts';
import { timeTravelRequests } from './timeTravel.ts';

export const historyRequests = { ...timeTravelRequests, ...restoreRequests, ...pastVersionRequests };

export const historyEvents = restoreEvents;
