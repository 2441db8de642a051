import { event, request } from '../declare.ts';

/** Downloads of single objects. */
export const downloadRequests = {
  downloadObject: request('downloadObject', 'reads'),
  /** Stops a running download and throws away what it has received. Takes the transfer's id. */
  transferHaltDownload: request<string>('transfer:haltDownload', 'reads'),
};

export const downloadEvents = {
  onDownloadProgress: event<{ key: string; downloadedBytes: number; totalBytes: number }>('downloadProgress'),
};
