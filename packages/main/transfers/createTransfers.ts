/*
 * Builds the services that move files up and down and ties them together through shared instances.
 * The upload manager and `Uploads` write to one resume journal, and the URL stagings and `Uploads`
 * use one set of spool records. Each part is made before those that are given it, so the order of
 * the constants matters.
 */
import type { BucketListener, S3ClientManager } from '../connections/index.ts';
import { ActiveDownloads, type ConnectionServices, sessionConnection } from './downloads/index.ts';
import { ObjectFetcher } from './downloads/objectFetcher.ts';
import { ResumeJournal } from './resume-journal/resumeJournal.ts';
import type { CliIdentityChange } from './upload-worker/index.ts';
import { type UploadServices, Uploads } from './uploads/index.ts';
import { UploadWorkerManager, type UploadWorkerManagerOptions } from './uploadWorkerManager.ts';
import type { UrlSpoolRecords } from './url-uploads/spoolRecord.ts';
import { openUrlSpoolRecords } from './url-uploads/urlSpoolRecords.ts';
import { UrlStagings } from './url-uploads/urlStagings.ts';

/**
 * The omitted services are made below, so that a caller cannot bring a second journal or manager
 * beside the shared ones.
 */
interface TransferOptions
  extends Omit<UploadServices, 'manager' | 'resumeJournal' | 'urlRecords' | 'urlStagings'> {
  shell: UploadServices['shell'] & Parameters<typeof openUrlSpoolRecords>[0];
  clients: S3ClientManager;
  network: ConnectionServices['network'];
  onCliIdentityChanged(change: CliIdentityChange): void;
  onBucketChanged?: BucketListener | undefined;
  onUploaded?: UploadWorkerManagerOptions['onUploaded'];
}

/** What brings files up and down, for every feature that does so. */
export interface Transfers {
  uploads: Uploads;
  downloads: ActiveDownloads;
  /** For many downloads with the keys that are signed in now. */
  openFetcher(signal: AbortSignal): ObjectFetcher;
  manager: UploadWorkerManager;
  resumeJournal: ResumeJournal;
  urlRecords: UrlSpoolRecords;
}

export function createTransfers(options: TransferOptions): Transfers {
  const { shell, network } = options;
  const urlRecords = openUrlSpoolRecords(shell);
  const resumeJournal = new ResumeJournal(shell.userDataFolder);
  const manager = new UploadWorkerManager({ ...options, resumeJournal });
  const urlStagings = new UrlStagings({ records: urlRecords, network });
  return {
    uploads: new Uploads({ ...options, manager, resumeJournal, urlRecords, urlStagings }),
    downloads: new ActiveDownloads(),
    // Asks for the session's connection at each call and not once at the start, because the
    // signed-in keys may have changed by then.
    openFetcher: (signal) => new ObjectFetcher({ ...sessionConnection(options), signal }),
    manager,
    resumeJournal,
    urlRecords,
  };
}
