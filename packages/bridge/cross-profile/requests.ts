/*
 * Joins transfers and syncs: requests in one record, events in another.
 */
import { crossProfileSyncEvents, crossProfileSyncRequests } from './syncs.ts';
import { crossProfileTransferEvents, crossProfileTransferRequests } from './transfers.ts';

export const crossProfileRequests = { ...crossProfileTransferRequests, ...crossProfileSyncRequests };

/**
 * Kept apart, as an event has no `effect` or `pack` and would not fit `Requests`.
 */
export const crossProfileEvents = { ...crossProfileTransferEvents, ...crossProfileSyncEvents };
