import { ask, event } from '../declare.ts';

export const updateRequests = {
  autoUpdateCheck: ask('auto-update/check-for-updates', 'reads'),
  autoUpdateQuitAndInstall: ask('auto-update/quit-and-install', 'reads'),
};

/** The updater's description of a release. */
export interface Release {
  version: string;
}

export interface UpdateProgress {
  bytesPerSecond: number;
  percent: number;
  transferred: number;
  total: number;
}

export interface UpdateFailure {
  message: string;
  stack?: string;
  code?: string;
  statusCode?: number;
}

/** What the updater tells the window, all through the one member `onAutoUpdateEvent`. */
export const updateEvents = {
  checking: event('auto-update/event/checking-for-update'),
  available: event<Release>('auto-update/event/update-available'),
  notAvailable: event<Release>('auto-update/event/update-not-available'),
  progress: event<UpdateProgress>('auto-update/event/download-progress'),
  downloaded: event<Release>('auto-update/event/update-downloaded'),
  failed: event<UpdateFailure>('auto-update/event/error'),
};
