import { request } from '../declare.ts';
import { aclRequests } from './acl.ts';
import { bucketPolicyRequests } from './bucketPolicy.ts';
import { corsRequests } from './cors.ts';
import { diagnosisRequests } from './diagnosis.ts';
import { objectOwnershipRequests } from './objectOwnership.ts';
import { publicAccessBlockRequests } from './publicAccessBlock.ts';

/** Who may do what with a bucket. */
export const permissionRequests = {
  ...diagnosisRequests,
  ...objectOwnershipRequests,
  ...aclRequests,
  ...bucketPolicyRequests,
  ...publicAccessBlockRequests,
  ...corsRequests,
  zavuAccessGrantsList: request('zavu:accessGrants:list', 'reads'),
  zavuAccessGrantsCreate: request('zavu:accessGrants:create', 'checked'),
  zavuAccessGrantsDelete: request('zavu:accessGrants:delete', 'checked'),
  zavuAccessGrantsTest: request('zavu:accessGrants:test', 'reads'),
};
