import { accessGrantRequests } from './accessGrants.ts';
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
  ...accessGrantRequests,
};
