import { ask, request } from '../declare.ts';

/** CloudFront distributions. */
export const distributionRequests = {
  listDistributions: ask('cloudFront:listDistributions', 'reads'),
  /** Takes the distribution's id. */
  getDistribution: request<string>('cloudFront:getDistribution', 'reads'),
  /** Takes the bare configuration. */
  createDistribution: request('cloudFront:createDistribution', 'changes'),
  updateDistribution: request('cloudFront:updateDistribution', 'changes'),
  deleteDistribution: request('cloudFront:deleteDistribution', 'changes'),
  promoteCloudFrontStagingDistribution: request('cloudFront:promoteStagingDistribution', 'changes'),
  listInvalidations: request('cloudFront:listInvalidations', 'reads'),
  getInvalidation: request('cloudFront:getInvalidation', 'reads'),
  createInvalidation: request('cloudFront:createInvalidation', 'changes'),
  listOriginAccessControls: ask('cloudFront:listOriginAccessControls', 'reads'),
  createOriginAccessControl: request('cloudFront:createOriginAccessControl', 'changes'),
  deleteOriginAccessControl: request('cloudFront:deleteOriginAccessControl', 'changes'),
  listCloudFrontSpecialistResources: ask('cloudFront:listSpecialistResources', 'reads'),
  createCloudFrontSpecialistResource: request('cloudFront:createSpecialistResource', 'changes'),
  cloudFrontDoctorDiagnose: request('cloudFrontDoctor:diagnose', 'reads'),
  cloudFrontDoctorApplyFix: request('cloudFrontDoctor:applyFix', 'changes'),
  cloudFrontPlanAdvisor: request('cloudFrontInsights:planAdvisor', 'reads'),
};
