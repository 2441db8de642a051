/*
 * Turns one distribution into routes, by keeping the origins whose host is the bucket and noting
 * for each which behaviors send requests there. A behavior can name an origin or a group that
 * contains it, so both count as its targets.
 */
import type { DistributionSummary } from '@aws-sdk/client-cloudfront';
import type { BucketRoute } from '@corvane/bridge/delivery/bucketRoutes.ts';
import { bucketOrigin } from '../cloudfront/bucketOrigin.ts';

/** The ways on which a distribution comes to a bucket: one for each of its origins that the bucket is. */
export function routesToBucket(distribution: DistributionSummary, bucketName: string): BucketRoute[] {
  const { Id, DomainName, ConnectionMode, Origins, OriginGroups } = distribution;
  // Each tenant has domain names of its own, and this one answers nobody.
  if (!Id || !DomainName || ConnectionMode === 'tenant-only') return [];

  return (Origins?.Items ?? []).flatMap((origin): BucketRoute[] => {
    const originKind = kindOfOrigin(origin.DomainName, bucketName);
    if (!origin.Id || !originKind) return [];
    const groups = OriginGroups?.Items?.filter(({ Members }) =>
      Members?.Items?.some(({ OriginId }) => OriginId === origin.Id),
    );
    // For an origin “files” in a group “all” this is `['files', 'all']`, and a behavior that
    // targets either one reaches the bucket.
    const targets = [origin.Id, ...(groups ?? []).map((group) => group.Id)];
    // Wildcard aliases are left out, as they are no host names to open. A distribution counts as
    // enabled unless it says otherwise.
    return [
      {
        distributionId: Id,
        domainName: DomainName,
        aliases: (distribution.Aliases?.Items ?? []).filter((name) => !name.startsWith('*')),
        enabled: distribution.Enabled !== false,
        status: distribution.Status,
        originId: origin.Id,
        originPath: origin.OriginPath ?? '',
        originKind,
        behaviors: (distribution.CacheBehaviors?.Items ?? []).map(({ PathPattern, TargetOriginId }) => ({
          pathPattern: PathPattern ?? '',
          targetsOrigin: targets.includes(TargetOriginId),
        })),
        defaultTargetsOrigin: targets.includes(distribution.DefaultCacheBehavior?.TargetOriginId),
      },
    ];
  });
}

function kindOfOrigin(
  domainName: string | undefined,
  bucketName: string,
): BucketRoute['originKind'] | undefined {
  const found = bucketOrigin(domainName);
  // Only the requested name is put in lower case here, so the one found must come that way. A host
  // that is no bucket gives `undefined`, which equals no name.
  return found?.bucketName === bucketName.toLowerCase() ? found.kind : undefined;
}
