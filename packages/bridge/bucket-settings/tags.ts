import { request } from '../declare.ts';

export const tagRequests = {
  getObjectTagging: request('getObjectTagging', 'reads'),
  putObjectTagging: request('putObjectTagging', 'changes'),
  deleteObjectTagging: request('deleteObjectTagging', 'changes'),
  getBucketTagging: request('getBucketTagging', 'reads'),
  putBucketTagging: request('putBucketTagging', 'changes'),
  deleteBucketTagging: request('deleteBucketTagging', 'changes'),
};

/** The group `bulkTagging`: tags of many objects. */
export const bulkTaggingRequests = {
  set: request('bulkTagging:set', 'changes'),
  merge: request('bulkTagging:merge', 'changes'),
  clear: request('bulkTagging:clear', 'changes'),
  sampleBucketTags: request('bulkTagging:sampleBucketTags', 'reads'),
};
