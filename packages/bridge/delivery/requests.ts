/*
 * Merges the request tables of several delivery areas into one object.
 */
import { bucketRouteRequests } from './bucketRoutes.ts';
import { distributionRequests } from './distributions.ts';
import { dropZoneRequests } from './dropZones.ts';
import { planRequests } from './plans.ts';
import { shareRequests } from './shares.ts';
import { siteDoctorRequests } from './siteDoctor.ts';
import { specialistRequests } from './specialistResources.ts';

/**
 * Names must differ between the tables: the later spread replaces an equal name without an error.
 */
export const deliveryRequests = {
  ...distributionRequests,
  ...specialistRequests,
  ...siteDoctorRequests,
  ...planRequests,
  ...bucketRouteRequests,
  ...dropZoneRequests,
  ...shareRequests,
};
