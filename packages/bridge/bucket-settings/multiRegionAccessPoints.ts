import { orEmpty, packed, request } from '../declare.ts';

export const multiRegionAccessPointRequests = {
  listMultiRegionAccessPoints: packed('mrap:list', 'reads', orEmpty),
  getMultiRegionAccessPoint: request('mrap:get', 'reads'),
  getMultiRegionAccessPointOperation: request('mrap:operation', 'reads'),
  createMultiRegionAccessPoint: request('mrap:create', 'changes'),
  deleteMultiRegionAccessPoint: request('mrap:delete', 'changes'),
  getMultiRegionAccessPointRoutes: request('mrap:routes', 'reads'),
  updateMultiRegionAccessPointRoutes: request('mrap:updateRoutes', 'changes'),
};
