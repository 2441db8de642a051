/*
 * Builds complete records of four kinds for tests, which name just the fields they are about. The
 * changes are spread last, so they win over the defaults, and a field given as undefined really
 * clears its default.
 */
import type { Owner } from '@corvane/bridge/connections/owner.ts';
import { nothingCounted, type PrefixMoveJob } from '@corvane/bridge/objects/folderMoveJob.ts';
import type { MultiDownloadJob } from '@corvane/bridge/transfers/multiDownload.ts';
import type { RestoreQueueEntry, TransferJournalEntry } from '@corvane/bridge/transfers/transferList.ts';

const createdAt = '2026-03-01T09:00:00.000Z';
/**
 * Tests that compare ages rely on this time: it is 26 hours before the clock that the row tests
 * set, so a restore request still counts as running.
 */
const updatedAt = '2026-03-01T10:00:00.000Z';

/** Whose the transfers are. */
export const owner: Owner = { identity: 'ana', endpoint: 'aws', profileName: 'work' };

/** Records of the main process for tests, each with what the test is about. */
export const journalEntry = (changes: Partial<TransferJournalEntry> = {}): TransferJournalEntry => ({
  id: 'one',
  direction: 'upload',
  status: 'active',
  bucket: 'photos',
  key: 'trip/beach.jpg',
  localPath: '/home/ana/beach.jpg',
  transferredBytes: 1024,
  totalBytes: 4096,
  createdAt,
  updatedAt,
  ...owner,
  ...changes,
});

export const restoreRequest = (changes: Partial<RestoreQueueEntry> = {}): RestoreQueueEntry => ({
  id: 'eu-west-1:archive:2019.tar',
  bucket: 'archive',
  key: '2019.tar',
  tier: 'Bulk',
  status: 'initiated',
  updatedAt,
  ...changes,
});

/**
 * The byte and object counts differ from each other, so a row that reads another field shows
 * another number. There is no packedBytes; a test of packaging has to give it.
 */
export const downloadJob = (changes: Partial<MultiDownloadJob> = {}): MultiDownloadJob => ({
  id: 'one',
  bucketName: 'photos',
  output: 'zip',
  destination: '/home/ana/photos.zip',
  workDir: '/tmp/one',
  objectCount: 1200,
  totalBytes: 8192,
  completedObjects: 300,
  completedBytes: 1024,
  transferredBytes: 2048,
  md5VerifiedObjects: 1100,
  status: 'running',
  failures: [],
  createdAt,
  updatedAt,
  ...changes,
});

/**
 * The spread is shallow: changed counters replace the whole object, so start them from
 * nothingCounted.
 */
export const moveJob = (changes: Partial<PrefixMoveJob> = {}): PrefixMoveJob => ({
  id: 'one',
  bucketName: 'photos',
  sourcePrefix: 'trip/',
  destinationPrefix: 'trips/2026/',
  estimatedObjects: 40,
  estimatedBytes: 4096,
  estimateExact: true,
  status: 'running',
  counters: nothingCounted,
  failures: [],
  createdAt,
  updatedAt,
  ...changes,
});
