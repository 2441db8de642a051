import { ask, request } from '../declare.ts';
import type { BucketSearch, BucketSearchReply } from './bucketSearch.ts';

/** Search in all buckets, editing as text, comparison and sync of two places, copies between buckets. */
export const toolRequests = {
  tier4SearchAcrossBuckets: request<BucketSearch, BucketSearchReply>('tier4:searchAcrossBuckets', 'reads'),
  tier4ListAllBuckets: ask('tier4:listAllBuckets', 'reads'),
  tier4GetObjectTextContent: request('tier4:getObjectTextContent', 'reads'),
  tier4SaveObjectTextContent: request('tier4:saveObjectTextContent', 'changes'),
  tier4ComparePrefixes: request('tier4:comparePrefixes', 'reads'),
  tier4CompareLocalS3: request('tier4:compareLocalS3', 'reads'),
  tier4ExecuteLocalS3Sync: request('tier4:executeLocalS3Sync', 'changes'),
  tier4ShowFolderDialog: ask('tier4:showFolderDialog', 'reads'),
  tier4ListLocalFolder: request('tier4:listLocalFolder', 'reads'),
  tier4CrossBucketCopy: request('tier4:crossBucketCopy', 'changes'),
  tier4CrossBucketCopyPrefix: request('tier4:crossBucketCopyPrefix', 'changes'),
  tier4ListLambdaFunctions: request('tier4:listLambdaFunctions', 'reads'),
};
