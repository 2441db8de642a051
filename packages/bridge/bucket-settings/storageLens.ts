import { orEmpty, packed, request } from '../declare.ts';

/** The account's Storage Lens dashboards. */
export const storageLensRequests = {
  storageLensList: packed('storageLens:list', 'reads', orEmpty),
  storageLensGet: request('storageLens:get', 'reads'),
  storageLensPut: request('storageLens:put', 'changes'),
  storageLensCreate: request('storageLens:create', 'changes'),
  storageLensDelete: request('storageLens:delete', 'changes'),
  storageLensMetrics: request('storageLens:metrics', 'reads'),
};
