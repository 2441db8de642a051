import type { RecordedOwner } from '../connections/owner.ts';
import { ask, request } from '../declare.ts';
import type { Failure } from '../failure.ts';

/** A past or running transfer of one object. Times are ISO texts in UTC. */
export interface TransferJournalEntry extends RecordedOwner {
  id: string;
  direction: 'upload' | 'download';
  status: 'queued' | 'active' | 'completed' | 'failed' | 'canceled' | 'interrupted';
  bucket: string;
  key: string;
  createdAt: string;
  updatedAt: string;
  transferredBytes: number;
  /** 0 while it is unknown. */
  totalBytes: number;
  region?: string | undefined;
  /** The local file, or the address that an upload from the web reads, as `shownAddress` shortens it. */
  localPath?: string | undefined;
  /** Whether the transfer can be resumed where it stopped. */
  resumable?: boolean | undefined;
  completedAt?: string | undefined;
  error?: string | undefined;
  checksum?: string | undefined;
  checksumVerified?: boolean | undefined;
  preconditionFailed?: true | undefined;
  /** A paused upload that is to replace nothing when it goes on. */
  onlyIfFree?: true | undefined;
  origin?: 'edit-in-place' | undefined;
  editSessionId?: string | undefined;
  /** The user has chosen `localPath` in the save dialog. */
  saveDialogDestination?: true | undefined;
}

/** An archived object that was to be made readable. */
export interface RestoreQueueEntry {
  id: string;
  bucket: string;
  key: string;
  region?: string | undefined;
  tier: string;
  status: 'initiated' | 'already-restored' | 'failed';
  error?: string | undefined;
  updatedAt: string;
}

interface UploadSnapshot {
  active: number;
  resumable: number;
  /** Uploads from the web whose source is being read. */
  urlActive: number;
}

type TransferQueue =
  | {
      success: true;
      uploads: UploadSnapshot;
      transfers: TransferJournalEntry[];
      restores: RestoreQueueEntry[];
    }
  | Failure;

interface TransferSettings {
  /** 0 is no limit. */
  bandwidthLimitBps: number;
}

/** The list of past and running transfers, and how transfers run. */
export const transferListRequests = {
  transferGetQueue: ask<TransferQueue>('transfer:getQueue', 'reads'),
  transferClearFinished: ask<{ success: true; removed: number } | Failure>('transfer:clearFinished', 'reads'),
  transferGetSettings: ask<{ success: true } & TransferSettings>('transfer:getSettings', 'reads'),
  transferSetSettings: request<TransferSettings, ({ success: true } & TransferSettings) | Failure>(
    'transfer:setSettings',
    'reads',
  ),
};
