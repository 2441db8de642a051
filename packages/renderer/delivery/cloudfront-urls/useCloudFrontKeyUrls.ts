import { useProviderCapabilities } from '../../connections/index.ts';
import { useRead } from '../../requests/index.ts';
import { type CloudFrontUrl, cloudFrontUrlsForKey } from './cloudFrontUrlsForKey.ts';

interface KeyUrls {
  /** Whether a distribution comes to the bucket at all. */
  hasRoutes: boolean;
  urlsFor: (key: string) => CloudFrontUrl[];
}

/**
 * The addresses at which CloudFront serves a bucket's objects. Many users may not list distributions, and few buckets have
 * any: a read that fails is like none.
 */
export function useCloudFrontKeyUrls(bucketName: string | undefined): KeyUrls {
  const { isCompatible } = useProviderCapabilities();
  const reading = useRead({
    key: ['cloudFrontBucketRoutes', bucketName],
    request: () => api.cloudFrontListBucketRoutes({ bucketName: bucketName! }),
    reason: 'Could not read CloudFront distributions',
    enabled: bucketName !== undefined && !isCompatible,
    isGlobal: true,
    staleTime: 5 * 60_000,
    // Or each object that is looked at would ask again.
    retryOnMount: false,
  });
  const routes = reading.isPending || reading.isLoadingError ? [] : reading.data.routes;
  return { hasRoutes: routes.length > 0, urlsFor: (key) => cloudFrontUrlsForKey(routes, key) };
}
