/*
 * Registers the handlers for diagnosis, ACLs, Object Ownership, bucket policy, Block Public Access
 * and CORS in one call, handing each group the same registry and services. Access grants are not
 * among them: registerAccessGrants is exported from the index by itself and has to be called
 * separately.
 */
import type { RequestRegistry } from '@corvane/shell';
import { registerAcl } from './acl/registerAcl.ts';
import { registerBucketPolicy } from './bucket-policy/registerBucketPolicy.ts';
import { registerCors } from './cors/registerCors.ts';
import { registerDiagnosis } from './diagnosis/registerDiagnosis.ts';
import { registerObjectOwnership } from './object-ownership/registerObjectOwnership.ts';
import { registerPublicAccessBlock } from './public-access-block/registerPublicAccessBlock.ts';
import type { PermissionsServices } from './services.ts';

/** Answers the window's requests for who may do what with a bucket. */
export function registerPermissions(requests: RequestRegistry, services: PermissionsServices): void {
  registerDiagnosis(requests, services);
  registerAcl(requests, services);
  registerObjectOwnership(requests, services);
  registerBucketPolicy(requests, services);
  registerPublicAccessBlock(requests, services);
  registerCors(requests, services);
}
