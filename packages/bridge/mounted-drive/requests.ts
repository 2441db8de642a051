/*
 * Ties each call about drives and offline folders to a channel name, the types of its request and
 * reply, and a label such as 'reads', 'changes' or 'stops'. Buckets as drives and offline copies
 * are declared here, server drives come from servers.ts, and one merged object joins all three.
 * The label is no guide to local files: clearing a cache and unpinning carry 'reads', although
 * both can delete files on this computer.
 */
import { ask, event, request } from '../declare.ts';
import type { Answer, Done, Failure } from '../failure.ts';
import type {
  ChooseMountReply,
  ClearCacheReply,
  ClearCacheRequest,
  DriveEvent,
  DriveStatus,
  OfflinePin,
  PinRequest,
  StartDriveRequest,
  StartedDrive,
  StopDriveReply,
  StopDriveRequest,
  UnpinRequest,
  UploadUnsentReply,
  UploadUnsentRequest,
} from './drives.ts';
import { externalProtocolRequests } from './servers.ts';
import type { PrerequisiteStatus } from './setup.ts';

/** Buckets as drives of this computer. */
export const virtualDriveRequests = {
  virtualDrivePrerequisites: ask<PrerequisiteStatus>('virtualDrive:prerequisites', 'reads'),
  virtualDriveStatus: request<{ skipCaches?: boolean }, DriveStatus>('virtualDrive:status', 'reads'),
  virtualDriveChooseMount: ask<ChooseMountReply>('virtualDrive:chooseMount', 'reads'),
  virtualDriveStart: request<StartDriveRequest, { success: true; mount: StartedDrive } | Failure>(
    'virtualDrive:start',
    'changes',
  ),
  virtualDriveStop: request<StopDriveRequest, StopDriveReply>('virtualDrive:stop', 'stops'),
  virtualDriveRefresh: request<{ mountPath: string }, Done>('virtualDrive:refresh', 'reads'),
  virtualDriveClearCache: request<ClearCacheRequest, ClearCacheReply>('virtualDrive:clearCache', 'reads'),
  virtualDriveUploadPending: request<UploadUnsentRequest, UploadUnsentReply>(
    'virtualDrive:uploadPending',
    'changes',
  ),
};

/** Folders of buckets that are kept on this computer whole. */
export const offlinePinRequests = {
  virtualDrivePin: request<PinRequest, { success: true; pin: OfflinePin } | Failure>(
    'virtualDrive:pin',
    'reads',
  ),
  /** `EDITED_FILES`: files were edited in the copy, which are nowhere else. */
  virtualDriveUnpin: request<UnpinRequest, Answer>('virtualDrive:unpin', 'reads'),
  virtualDriveOpenPin: request<{ pinId: string }, { success: true; path: string } | Failure>(
    'virtualDrive:openPin',
    'reads',
  ),
};

/**
 * The spreads make one flat object, in which a later group silently replaces an earlier entry of
 * the same name. The prefixes `virtualDrive` and `externalProtocol` keep bucket and server calls
 * apart, so a new call needs a name that no other group has.
 */
export const mountedDriveRequests = {
  ...virtualDriveRequests,
  ...offlinePinRequests,
  ...externalProtocolRequests,
};

/**
 * One channel carries all kinds of `DriveEvent`, so a listener has to tell them apart by `type`.
 * `DriveStatus.events` holds entries of the same shape.
 */
export const mountedDriveEvents = {
  onVirtualDriveEvent: event<DriveEvent>('virtualDrive:event'),
};
