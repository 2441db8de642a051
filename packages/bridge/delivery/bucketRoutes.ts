import { request } from '../declare.ts';
import type { Answer } from '../failure.ts';

/** One way on which a CloudFront distribution comes to a bucket. */
export interface BucketRoute {
  distributionId: string;
  /** The distribution's own domain name. */
  domainName: string;
  /** The distribution's other domain names, without those that stand for many. */
  aliases: string[];
  enabled: boolean;
  status?: string | undefined;
  originId: string;
  /** The folder that the origin serves; may be empty. */
  originPath: string;
  originKind: 'rest' | 'website';
  /** Where requests go, by their paths: the first that fits decides. */
  behaviors: { pathPattern: string; targetsOrigin: boolean }[];
  /** Where all other requests go. */
  defaultTargetsOrigin: boolean;
}

export const bucketRouteRequests = {
  /** Looks through all distributions of the account. */
  cloudFrontListBucketRoutes: request<{ bucketName: string }, Answer<{ routes: BucketRoute[] }>>(
    'cloudFrontUrls:listBucketRoutes',
    'reads',
  ),
};
