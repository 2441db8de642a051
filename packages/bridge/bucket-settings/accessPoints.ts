import { request } from '../declare.ts';

/** Access points in one Region. */
export const accessPointRequests = {
  listAccessPoints: request('listAccessPoints', 'reads'),
  getAccessPoint: request('getAccessPoint', 'reads'),
  createAccessPoint: request('createAccessPoint', 'changes'),
  deleteAccessPoint: request('deleteAccessPoint', 'changes'),
  getAccessPointPolicy: request('getAccessPointPolicy', 'reads'),
  putAccessPointPolicy: request('putAccessPointPolicy', 'changes'),
  deleteAccessPointPolicy: request('deleteAccessPointPolicy', 'changes'),
};
