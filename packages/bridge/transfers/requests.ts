import { downloadEvents, downloadRequests } from './downloads.ts';
import { multiDownloadRequests } from './multiDownload.ts';
import { transferListRequests } from './transferList.ts';
import { uploadEvents, uploadRequests } from './uploads.ts';

export const transferRequests = {
  ...uploadRequests,
  ...downloadRequests,
  ...multiDownloadRequests,
  ...transferListRequests,
};

export const transferEvents = { ...uploadEvents, ...downloadEvents };
