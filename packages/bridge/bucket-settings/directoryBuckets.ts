import { orEmpty, packed, request } from '../declare.ts';

export const directoryBucketRequests = {
  listDirectoryBuckets: packed('directoryBuckets:list', 'reads', orEmpty),
  createDirectoryBucket: request('directoryBuckets:create', 'changes'),
  deleteDirectoryBucket: request('directoryBuckets:delete', 'changes'),
  getDirectoryBucketEndpoints: request('directoryBuckets:endpoints', 'reads'),
  probeDirectoryBucketSession: request('directoryBuckets:probeSession', 'reads'),
  listDirectoryBucketObjects: request('directoryBuckets:listObjects', 'reads'),
  readDirectoryBucketObject: request('directoryBuckets:readObject', 'reads'),
};
