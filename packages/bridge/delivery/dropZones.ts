import { ask, request } from '../declare.ts';

/** Pages through which others can upload into a bucket. */
export const dropZoneRequests = {
  dropZonesList: ask('dropZones:list', 'reads'),
  dropZonesCreate: request('dropZones:create', 'changes'),
  dropZonesSetEnabled: request('dropZones:setEnabled', 'changes'),
  dropZonesDelete: request('dropZones:delete', 'changes'),
  dropZonesPurgeExpired: request('dropZones:purgeExpired', 'reads'),
  dropZonesListUploads: request('dropZones:listUploads', 'reads'),
  /** Signs a page that lets others write, and so do the next two. */
  dropZonesGetUploadHTML: request('dropZones:getUploadHTML', 'changes'),
  dropZonesSaveHTMLToDisk: request('dropZones:saveHTMLToDisk', 'changes'),
  dropZonesHostPage: request('dropZones:hostPage', 'changes'),
  dropZonesUnhostPage: request('dropZones:unhostPage', 'changes'),
  dropZonesCheckCors: request('dropZones:checkCors', 'reads'),
  dropZonesApplyCors: request('dropZones:applyCors', 'changes'),
  dropZonesRemoveCors: request('dropZones:removeCors', 'changes'),
  dropZonesCheckPublicAccess: request('dropZones:checkPublicAccess', 'reads'),
  dropZonesEnsurePublicAccess: request('dropZones:ensurePublicAccess', 'changes'),
  dropZonesRevokePublicAccess: request('dropZones:revokePublicAccess', 'changes'),
};
