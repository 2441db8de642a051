import { request } from '../declare.ts';
import { diagnosisRequests } from './diagnosis.ts';

/** Who may do what with a bucket. */
export const permissionRequests = {
  ...diagnosisRequests,
  getBucketOwnershipControls: request('getBucketOwnershipControls', 'reads'),
  enableBucketAcls: request('enableBucketAcls', 'changes'),
  getBucketAcl: request('getBucketAcl', 'reads'),
  putBucketAcl: request('putBucketAcl', 'changes'),
  getBucketPolicy: request('getBucketPolicy', 'reads'),
  getBucketPolicyStatus: request('getBucketPolicyStatus', 'reads'),
  putBucketPolicy: request('putBucketPolicy', 'changes'),
  deleteBucketPolicy: request('deleteBucketPolicy', 'changes'),
  getPublicAccessBlock: request('getPublicAccessBlock', 'reads'),
  putPublicAccessBlock: request('putPublicAccessBlock', 'changes'),
  deletePublicAccessBlock: request('deletePublicAccessBlock', 'changes'),
  getBucketCors: request('getBucketCors', 'reads'),
  putBucketCors: request('putBucketCors', 'changes'),
  deleteBucketCors: request('deleteBucketCors', 'changes'),
  zavuAccessGrantsList: request('zavu:accessGrants:list', 'reads'),
  zavuAccessGrantsCreate: request('zavu:accessGrants:create', 'checked'),
  zavuAccessGrantsDelete: request('zavu:accessGrants:delete', 'checked'),
  zavuAccessGrantsTest: request('zavu:accessGrants:test', 'reads'),
};
