/*
 * Connects the CloudFront features to the window's requests. One asker is made from the services
 * and shared by all the registrations below. The site doctor and the plans also get the services
 * themselves, as they need clients for S3 and CloudWatch besides.
 */
import type { RequestRegistry } from '@corvane/shell';
import type { QueryServices } from '../connections/index.ts';
import { registerBucketRoutes } from './bucket-routes/registerBucketRoutes.ts';
import { cloudFrontAsker } from './cloudfront/askCloudFront.ts';
import { registerDistributions } from './cloudfront/registerDistributions.ts';
import { registerPlans } from './plans/registerPlans.ts';
import { registerSiteDoctor } from './site-doctor/registerSiteDoctor.ts';
import { registerSpecialists } from './specialists/registerSpecialists.ts';

/** Answers all that the window asks of CloudFront. */
export function registerCloudFront(requests: RequestRegistry, services: QueryServices): void {
  const ask = cloudFrontAsker(services);
  registerDistributions(requests, ask);
  registerBucketRoutes(requests, ask);
  registerSiteDoctor(requests, ask, services);
  registerSpecialists(requests, ask);
  registerPlans(requests, ask, services);
}
