import { ask, request } from '../declare.ts';

/** Buckets in Finder and Explorer. */
export const nativeDriveRequests = {
  nativeDriveStatus: ask('nativeDrive:status', 'reads'),
  nativeDriveAdd: request('nativeDrive:add', 'reads'),
  nativeDriveRemove: request('nativeDrive:remove', 'changes'),
  nativeDriveSetReadOnly: request('nativeDrive:setReadOnly', 'reads'),
  nativeDriveReveal: request('nativeDrive:reveal', 'reads'),
  nativeDriveRefresh: request('nativeDrive:refresh', 'reads'),
  nativeDriveOpenApprovalSettings: ask('nativeDrive:openApprovalSettings', 'reads'),
};
