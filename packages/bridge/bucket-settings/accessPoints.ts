import { orEmpty, packed, request } from '../declare.ts';

/** Access points in one Region and in several. */
export const accessPointRequests = {
  listAccessPoints: request('listAccessPoints', 'reads'),
  getAccessPoint: request('getAccessPoint', 'reads'),
  createAccessPoint: request('createAccessPoint', 'changes'),
  deleteAccessPoint: request('deleteAccessPoint', 'changes'),
  getAccessPointPolicy: request('getAccessPointPolicy', 'reads'),
  putAccessPointPolicy: request('putAccessPointPolicy', 'changes'),
  deleteAccessPointPolicy: request('deleteAccessPointPolicy', 'changes'),
  listMultiRegionAccessPoints: packed('mrap:list', 'reads', orEmpty),
  getMultiRegionAccessPoint: request('mrap:get', 'reads'),
  getMultiRegionAccessPointOperation: request('mrap:operation', 'reads'),
  createMultiRegionAccessPoint: request('mrap:create', 'changes'),
  deleteMultiRegionAccessPoint: request('mrap:delete', 'changes'),
  getMultiRegionAccessPointRoutes: request('mrap:routes', 'reads'),
  updateMultiRegionAccessPointRoutes: request('mrap:updateRoutes', 'changes'),
};
