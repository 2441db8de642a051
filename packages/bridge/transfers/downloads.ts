import type { VersionAddress } from '../bucket-settings/versions.ts';
import { event, request } from '../declare.ts';
import type { CodedFailure, Done } from '../failure.ts';
import type { ObjectAddress, VersionedAddress } from '../objects/browsing.ts';

export interface DownloadRequest extends ObjectAddress {
  /** Where an earlier download of this object was to go; without it the user is asked. */
  destPath?: string | undefined;
}

export type DownloadReply =
  | {
      success: true;
      filePath: string;
      /** Whether an earlier download went on. */
      resumed: boolean;
    }
  | (CodedFailure & {
      /** The user has cancelled it, and what had come was thrown away. */
      manuallyCanceled?: true;
      /** A sign-out or the end of the program has stopped it, and what has come is kept. */
      paused?: true;
    });

/** The error when the user has closed the dialog that asks where to save something. */
export const saveDialogClosed = 'User cancelled save dialog.';

/** Downloads of single objects. */
export const downloadRequests = {
  /** Answers when the download has ended. */
  downloadObject: request<DownloadRequest, DownloadReply>('downloadObject', 'reads'),
  /** Downloads a past version, and answers when that has ended. The list of transfers does not have it. */
  timeTravelDownloadAtVersion: request<VersionAddress, DownloadReply>(
    'timeTravel:downloadAtVersion',
    'reads',
  ),
  /** Stops a running download and throws away what it has received. Takes the transfer's id. */
  transferHaltDownload: request<string, Done>('transfer:haltDownload', 'reads'),
};

/** How far the download of an object is, or of a past version of it. */
export interface DownloadProgress extends VersionedAddress {
  downloadedBytes: number;
  totalBytes: number;
  /** What the download waits for, until the next event. */
  statusMessage?: string | undefined;
  /** Set in the last event: the download has ended, well or not, as its entry in the list of transfers says by then. */
  hasEnded?: true | undefined;
}

export const downloadEvents = {
  onDownloadProgress: event<DownloadProgress>('downloadProgress'),
};
