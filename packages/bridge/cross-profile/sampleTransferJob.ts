import type { CrossProfileTransferJob } from './transferJob.ts';

/** A running job for tests, with what the test is about. */
export const sampleTransferJob = (
  changes: Partial<CrossProfileTransferJob> = {},
): CrossProfileTransferJob => ({
  id: 'xfer_one',
  operation: 'copy',
  requestedStrategy: 'auto',
  source: { accountId: 'a', bucket: 'photos', prefix: 'trip/' },
  destination: { accountId: 'b', bucket: 'backup' },
  options: {
    conflictPolicy: 'skip',
    versionMode: 'current',
    preserveMetadata: true,
    preserveTags: true,
    preserveStorageClass: true,
    concurrency: 4,
    migrateConfiguration: {
      versioning: false,
      encryption: false,
      lifecycle: false,
      cors: false,
      tags: false,
      website: false,
      ownershipControls: false,
      publicAccessBlock: false,
      objectLock: false,
    },
  },
  status: 'running',
  processedObjects: 5,
  copiedObjects: 5,
  skippedObjects: 0,
  deletedObjects: 0,
  failedObjects: 0,
  transferredBytes: 2048,
  warnings: [],
  createdAt: '2026-03-01T09:00:00.000Z',
  updatedAt: '2026-03-01T10:00:00.000Z',
  ...changes,
});
