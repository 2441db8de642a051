import type {
  CacheBehavior,
  CloudFront,
  DefaultCacheBehavior,
  DistributionConfig,
} from '@aws-sdk/client-cloudfront';

/**
 * Whether CloudFront keeps a copy of a page for each query string. It only drops those whose string it is told, or all of them. Who may
 * not see the policies is taken to have some that do so.
 */
export async function countsQueries(
  cloudFront: CloudFront,
  { DefaultCacheBehavior: first, CacheBehaviors }: DistributionConfig,
): Promise<boolean> {
  const behaviors: (DefaultCacheBehavior | CacheBehavior | undefined)[] = [
    first,
    ...(CacheBehaviors?.Items ?? []),
  ];
  const policies = new Set(behaviors.flatMap((behavior) => behavior?.CachePolicyId ?? []));
  const found = await Promise.all(
    [...policies].map(async (Id) => {
      const reply = await cloudFront.getCachePolicy({ Id }).catch(() => undefined);
      const parameters = reply?.CachePolicy?.CachePolicyConfig?.ParametersInCacheKeyAndForwardedToOrigin;
      return !reply || (parameters?.QueryStringsConfig?.QueryStringBehavior ?? 'none') !== 'none';
    }),
  );
  return found.includes(true) || behaviors.some((behavior) => behavior?.ForwardedValues?.QueryString);
}
