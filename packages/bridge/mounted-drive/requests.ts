import { ask, event, request } from '../declare.ts';

/** Buckets as drives of this computer. */
export const virtualDriveRequests = {
  virtualDrivePrerequisites: ask('virtualDrive:prerequisites', 'reads'),
  virtualDriveStatus: request<{ skipCaches?: boolean }, DriveStatus>('virtualDrive:status', 'reads'),
  virtualDriveChooseMount: ask('virtualDrive:chooseMount', 'reads'),
  virtualDriveStart: request('virtualDrive:start', 'changes'),
  virtualDriveStop: request('virtualDrive:stop', 'stops'),
  virtualDriveRefresh: request('virtualDrive:refresh', 'reads'),
  virtualDriveClearCache: request('virtualDrive:clearCache', 'reads'),
  virtualDrivePin: request('virtualDrive:pin', 'reads'),
  virtualDriveUnpin: request('virtualDrive:unpin', 'reads'),
  virtualDriveOpenPin: request('virtualDrive:openPin', 'reads'),
  virtualDriveUploadPending: request('virtualDrive:uploadPending', 'changes'),
};

/** SFTP, WebDAV and FTPS servers as drives of this computer. */
export const externalProtocolRequests = {
  externalProtocolPrerequisites: ask('externalProtocol:prerequisites', 'reads'),
  externalProtocolStatus: ask('externalProtocol:status', 'reads'),
  externalProtocolTest: request('externalProtocol:test', 'reads'),
  externalProtocolStart: request('externalProtocol:start', 'reads'),
  externalProtocolStop: request('externalProtocol:stop', 'reads'),
};

export const mountedDriveRequests = { ...virtualDriveRequests, ...externalProtocolRequests };

export interface DriveEvent {
  type: 'recovered-after-restart' | 'stopped-unexpectedly' | 'uploads-finished';
  bucket: string;
  prefix: string;
  mountPath?: string;
  pendingUploads: number;
  /** For the user. */
  message: string;
  at: string;
}

/** The drives as they stand, as far as the window reads it by now. */
export interface DriveStatus {
  /** What became of drives lately, the newest first. */
  events: DriveEvent[];
  /** How many files wait on this computer, for each drive that was ever there. */
  caches?: { bucket: string; active: boolean; pendingUploads: number }[];
}

export const mountedDriveEvents = {
  onVirtualDriveEvent: event<DriveEvent>('virtualDrive:event'),
};
