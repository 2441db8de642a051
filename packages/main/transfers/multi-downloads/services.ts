/*
 * Names what `startDownload` and `resumeDownload` work with, partly narrowed by `Pick` so that a
 * caller need not supply the whole shell or sign-in.
 */
import type { Shell, ShellWindow } from '@corvane/shell';
import type { S3ClientManager, SignIn } from '../../connections/index.ts';
import type { ActiveDownloads } from '../downloads/index.ts';
import type { DownloadPlans } from './downloadPlans.ts';
import type { MultiDownloadJobs } from './multiDownloadJobs.ts';

/** What answering the window's requests about downloads of many objects takes. */
export interface MultiDownloadServices {
  shell: { dialogs: Pick<Shell['dialogs'], 'showMessageBox' | 'showOpenDialog' | 'showSaveDialog'> };
  clients: Pick<S3ClientManager, 'getClient' | 'regionOf'>;
  identity: Pick<SignIn['identity'], 'currentOwner'>;
  getMainWindow(): ShellWindow | null;
  plans: DownloadPlans;
  jobs: MultiDownloadJobs;
  /**
   * Shared with downloads of single objects, so that neither kind writes where the other still
   * does.
   */
  downloads: ActiveDownloads;
}
