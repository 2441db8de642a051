/*
 * Joins site and CloudFront requests; on equal names the latter win.
 */
import { edgeRequests } from './edge.ts';
import { siteRequests } from './sites.ts';

export const publishRequests = { ...siteRequests, ...edgeRequests };
