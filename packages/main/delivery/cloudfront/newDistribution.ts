/*
 * Tidies the alternate domain names of a configuration, then checks origins, cache behaviors and
 * certificate in turn, without asking CloudFront. The first broken rule ends the work with its
 * message. The checks see the tidied copy, which is also the result; the configuration passed in
 * stays unchanged.
 */
import type { CacheBehavior, DefaultCacheBehavior, DistributionConfig } from '@aws-sdk/client-cloudfront';
import { requireInput } from '../../requests/inputs.ts';

/** Makes a configuration ready to be created, or fails with what is wrong with it. */
export function newDistribution(config: DistributionConfig): DistributionConfig {
  const names = (config.Aliases?.Items ?? []).map((name) => name.trim().toLowerCase());
  // A set keeps the first of equal names in its place, so the order of the others stays too.
  const Items = [...new Set(names)];
  // Those that were named twice are counted once; any other wrong count is told.
  const isCounted = (config.Aliases?.Quantity ?? 0) === names.length;
  // Two equal names with a Quantity of 2 become one name with a Quantity of 1. With a Quantity of
  // 3 it stays 3, and `requireOrigins` then refuses it, as 3 is not 1.
  const Quantity = isCounted ? Items.length : config.Aliases?.Quantity;
  // Without `Aliases` nothing is spread, so the member stays absent.
  const wanted = { ...config, ...(config.Aliases && { Aliases: { Quantity, Items } }) };

  requireInput(config.CallerReference, 'CallerReference is required');
  requireOrigins(wanted);
  requireBehaviors(wanted);
  requireCertificate(wanted);
  return wanted;
}

function requireOrigins(config: DistributionConfig): void {
  const { Origins, Aliases, CacheBehaviors, CustomErrorResponses } = config;
  const origins = Origins?.Items ?? [];
  requireInput(origins.length, 'At least one origin is required');
  // The keys are the words that the message begins with.
  const lists = {
    Origins,
    Aliases,
    'Cache behaviors': CacheBehaviors,
    'Custom error responses': CustomErrorResponses,
  };
  // A missing list counts as 0 on both sides and passes.
  for (const [label, list] of Object.entries(lists))
    requireInput(
      (list?.Quantity ?? 0) === (list?.Items?.length ?? 0),
      `${label} quantity must match its item count`,
    );
  // An ID given twice makes the set smaller than the list. A single empty or missing ID would not,
  // so those are looked for separately.
  const ids = new Set(origins.map(({ Id }) => Id));
  requireInput(
    ids.size === origins.length && !ids.has('') && !ids.has(undefined),
    'Every origin must have a unique ID',
  );
  // A scheme or path fails by its characters: neither `:` nor `/` can stand in a host name.
  for (const { Id, DomainName, CustomOriginConfig } of origins) {
    requireInput(
      isHostName(DomainName),
      `Origin ${Id} must use a valid hostname without a URL scheme or path`,
    );
    requireInput(
      CustomOriginConfig?.OriginProtocolPolicy !== 'http-only',
      `Origin ${Id} uses insecure HTTP. Choose HTTPS only or match viewer.`,
    );
  }
}

function requireBehaviors({
  Origins,
  OriginGroups,
  DefaultCacheBehavior,
  CacheBehaviors,
}: DistributionConfig): void {
  // A behavior may target an origin group as well as a single origin.
  const targets = [...(Origins?.Items ?? []), ...(OriginGroups?.Items ?? [])].map(({ Id }) => Id);
  const behaviors: (DefaultCacheBehavior | CacheBehavior | undefined)[] = [
    DefaultCacheBehavior,
    ...(CacheBehaviors?.Items ?? []),
  ];
  // A missing default behavior fails whichever rule is checked first, so it is told as a missing
  // target.
  const requireEach = (
    holds: (behavior: DefaultCacheBehavior | CacheBehavior) => unknown,
    otherwise: string,
  ) =>
    requireInput(
      behaviors.every((each) => each && holds(each)),
      otherwise,
    );
  requireEach(
    ({ TargetOriginId }) => targets.includes(TargetOriginId),
    'Every cache behavior must target an existing origin',
  );
  // A missing policy is refused like `allow-all`.
  requireEach(
    ({ ViewerProtocolPolicy: policy }) => policy === 'redirect-to-https' || policy === 'https-only',
    'Viewer HTTP must redirect to HTTPS or be rejected',
  );
  requireEach(
    ({ ForwardedValues }) => !ForwardedValues,
    'Legacy ForwardedValues are not supported for new distributions; use cache and origin request policies',
  );
  requireEach(({ CachePolicyId }) => CachePolicyId, 'Every cache behavior must use a cache policy');
}

function requireCertificate({ Aliases, ViewerCertificate: certificate }: DistributionConfig): void {
  const names = Aliases?.Items ?? [];
  // One leading `*.` is allowed, so `*.example.com` is checked as `example.com`, while `a.*.com`
  // fails. An empty name is found as wrong too, which is why the result is compared with
  // undefined.
  const wrong = names.find((name) => !isHostName(name.replace(/^\*\./, '')));
  requireInput(wrong === undefined, `Invalid alternate domain name: ${wrong}`);
  requireInput(
    !names.length ||
      /^arn:[a-z\d-]+:acm:us-east-1:\d{12}:certificate\/[\da-f-]+$/i.test(
        certificate?.ACMCertificateArn ?? '',
      ),
    'Alternate domain names require an ACM certificate ARN from us-east-1',
  );
  // A certificate from IAM counts as one's own too; it is enough without alternate names, but not
  // with them.
  const hasOwn = certificate?.ACMCertificateArn || certificate?.IAMCertificateId;
  requireInput(!hasOwn || certificate?.SSLSupportMethod === 'sni-only', 'Custom certificates must use SNI');
  requireInput(
    hasOwn || certificate?.CloudFrontDefaultCertificate,
    'A viewer certificate configuration is required',
  );
}

/**
 * One to 63 characters: a first, up to 61 between, and a last, with hyphens only between.
 */
const label = '[a-z\\d]([a-z\\d-]{0,61}[a-z\\d])?';
/**
 * At least one dot is needed, so `localhost` is no host name here.
 */
const hostName = new RegExp(`^${label}(\\.${label})+$`, 'i');

const isHostName = (name = '') => name.length <= 253 && hostName.test(name);
