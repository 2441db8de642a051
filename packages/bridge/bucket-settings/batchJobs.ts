import { request } from '../declare.ts';

/** Jobs of S3 Batch Operations. */
export const batchJobRequests = {
  listBatchJobs: request('listBatchJobs', 'reads'),
  describeBatchJob: request('describeBatchJob', 'reads'),
  previewBatchJob: request('previewBatchJob', 'reads'),
  createBatchJob: request('createBatchJob', 'changes'),
  updateBatchJobStatus: request('updateBatchJobStatus', 'changes'),
};
