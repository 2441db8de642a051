import { ask, request } from '../declare.ts';

/** What specialists do with CloudFront distributions. */
export const distributionToolRequests = {
  promoteCloudFrontStagingDistribution: request('cloudFront:promoteStagingDistribution', 'changes'),
  getInvalidation: request('cloudFront:getInvalidation', 'reads'),
  listCloudFrontSpecialistResources: ask('cloudFront:listSpecialistResources', 'reads'),
  createCloudFrontSpecialistResource: request('cloudFront:createSpecialistResource', 'changes'),
};
