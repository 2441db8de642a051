import type {
  CacheBehavior,
  DefaultCacheBehavior,
  DistributionConfig,
  Origin,
} from '@aws-sdk/client-cloudfront';
import type { SiteFinding, SiteFix } from '@corvane/bridge/delivery/siteDoctor.ts';
import type { PublicAccessBlock } from '@corvane/bridge/permissions/publicAccessBlock.ts';
import type { Policy } from '../bucket-policy/statements.ts';

/** A bucket as it was found, or why it could not be looked at. */
export type SiteBucket = { name: string; arn: string } & (
  | {
      region: string;
      policyText: string | null;
      policy: Policy;
      block: PublicAccessBlock | null;
    }
  | { failure: string; isMissing: boolean }
);

export type FoundBucket = Extract<SiteBucket, { policy: Policy }>;

/** An origin that is a bucket: by its own address, or by that of the website that S3 makes of it. */
export interface SiteOrigin<Bucket = SiteBucket> {
  origin: Origin;
  kind: 'rest' | 'website';
  bucket: Bucket;
}

/** A distribution with all that decides what its visitors get. */
export interface Site {
  id: string;
  arn: string;
  domainName: string;
  eTag: string;
  /** Whether visitors meet this configuration everywhere. */
  isDeployed: boolean;
  config: DistributionConfig;
  origins: SiteOrigin[];
  /** The access controls by which CloudFront signs every request to a bucket. */
  signingControls: { id: string; name: string }[];
  /** What rewrites the addresses that visitors ask for, if anything does. */
  rewriter: { name: string; code?: string } | undefined;
}

/** What is done at AWS, with all that it was made of. */
export type Step =
  | { kind: 'create-origin-access-control'; name: string; bucketName: string }
  | { kind: 'put-bucket-policy'; bucketName: string; seen: string | null; policy: string }
  | { kind: 'publish-function'; name: string; code: string }
  | { kind: 'update-distribution'; config: DistributionConfig }
  | {
      kind: 'put-public-access-block';
      bucketName: string;
      seen: PublicAccessBlock | null;
      wanted: PublicAccessBlock;
    };

export interface PlannedFix extends Omit<SiteFix, 'fingerprint' | 'steps'> {
  steps: Step[];
}

/** Something that was looked at, with what mends it. */
export interface Look extends Omit<SiteFinding, 'id' | 'fixId'> {
  fix?: PlannedFix;
}

/** Stands in a configuration for the access control that an earlier step of the same fix creates. */
export const newControl = 'created by this fix';

type Behavior = DefaultCacheBehavior | CacheBehavior;

/** The distribution with another origin in the place of the one with the same id. */
export function withOrigin(config: DistributionConfig, changed: Origin): DistributionConfig {
  const Items = config.Origins!.Items!.map((each) => (each.Id === changed.Id ? changed : each));
  return { ...config, Origins: { ...config.Origins, Quantity: Items.length, Items } };
}

/** How visitors are served, by the paths that it is for. */
export function behaviorsOf({ DefaultCacheBehavior, CacheBehaviors }: DistributionConfig): {
  path: string;
  behavior: Behavior;
}[] {
  const others = (CacheBehaviors?.Items ?? []).map((behavior) => ({
    path: `CacheBehaviors[${behavior.PathPattern}]`,
    behavior,
  }));
  return [{ path: 'DefaultCacheBehavior', behavior: DefaultCacheBehavior! }, ...others];
}

/** The distribution with a change in each of these behaviors. */
export function withBehaviors(
  config: DistributionConfig,
  changed: readonly { behavior: Behavior }[],
  change: Partial<DefaultCacheBehavior>,
): DistributionConfig {
  const { DefaultCacheBehavior: first, CacheBehaviors: others } = config;
  const changeOne = <Each extends Behavior>(each: Each): Each =>
    changed.some(({ behavior }) => behavior === each) ? { ...each, ...change } : each;
  return {
    ...config,
    DefaultCacheBehavior: changeOne(first!),
    ...(others?.Items && { CacheBehaviors: { ...others, Items: others.Items.map(changeOne) } }),
  };
}

/** The buckets from which a behavior serves, the first one before those that help out. */
export function originsOf({ config, origins }: Site, { TargetOriginId }: Behavior): SiteOrigin[] {
  const group = config.OriginGroups?.Items?.find(({ Id }) => Id === TargetOriginId);
  const ids = group?.Members?.Items?.map(({ OriginId }) => OriginId) ?? [TargetOriginId];
  return ids.flatMap((id) => origins.filter(({ origin }) => origin.Id === id));
}

export const isFound = (place: SiteOrigin): place is SiteOrigin<FoundBucket> => 'policy' in place.bucket;
