import { ask, event } from '../declare.ts';

/** Why nothing was begun. Some copies are updated by others: a store, or whoever has unpacked them. */
export interface UpdateRefusal {
  initiated: false;
  reason: 'microsoft-store' | 'portable-copy' | 'dev-mode' | 'active-operations' | 'failed';
  /** For the user, where the reason alone does not say it. */
  error?: string;
}

export const updateRequests = {
  autoUpdateCheck: ask<{ initiated: true } | UpdateRefusal>('auto-update/check-for-updates', 'reads'),
  /** Answers nothing when the program is about to end. */
  autoUpdateQuitAndInstall: ask<UpdateRefusal | undefined>('auto-update/quit-and-install', 'reads'),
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
  stack: string | undefined;
  code: string | undefined;
  statusCode: number | undefined;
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
