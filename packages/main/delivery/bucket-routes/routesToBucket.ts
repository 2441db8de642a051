import type { DistributionSummary } from '@aws-sdk/client-cloudfront';
import type { BucketRoute } from '@corvane/bridge/delivery/bucketRoutes.ts';

const region = '[a-z]{2}(-[a-z]+)+-\\d+';
const suffix = 'amazonaws\\.com(\\.cn)?$';
/** What follows the bucket's name in S3's own host names, also in those that are only still understood. */
const restHost = new RegExp(
  `^\\.s3(\\.${region}|\\.dualstack\\.${region}|-${region}|-external-1)?\\.${suffix}`,
);
const websiteHost = new RegExp(`^\\.s3-website[.-]${region}\\.${suffix}`);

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
    const targets = [origin.Id, ...(groups ?? []).map((group) => group.Id)];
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

function kindOfOrigin(domainName = '', bucketName: string): BucketRoute['originKind'] | undefined {
  const [host, bucket] = [domainName.toLowerCase(), bucketName.toLowerCase()];
  if (!host.startsWith(bucket)) return undefined;
  const rest = host.slice(bucket.length);
  if (restHost.test(rest)) return 'rest';
  return websiteHost.test(rest) ? 'website' : undefined;
}
