/*
 * Gathers all that the looks need to judge a site, so that they can work without asking AWS again.
 * It reads the distribution first, picks the origins that are buckets, then reads access controls,
 * the rewriting function and each bucket at the same time. A bucket that cannot be read becomes a
 * part of the result with its reason, while a failure to read the distribution, the controls or
 * the function ends the whole reading.
 */
import type { CloudFront, DefaultCacheBehavior } from '@aws-sdk/client-cloudfront';
import { locateBucket } from '../../bucket-settings/index.ts';
import { holdClient, type QueryServices } from '../../connections/index.ts';
import { hasCode, isMissing } from '../../errors/awsErrors.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { policySetting, publicAccessBlockSetting } from '../../permissions/index.ts';
import { parsePolicy } from '../bucket-policy/statements.ts';
import { bucketOrigin } from '../cloudfront/bucketOrigin.ts';
import { listOriginAccessControls } from '../cloudfront/originAccessControls.ts';
import { permitted } from '../cloudfront/permitted.ts';
import type { Site, SiteBucket } from './site.ts';

/** Reads a distribution, and of each of its buckets what lets or keeps CloudFront from reading it. */
export async function readSite(cloudFront: CloudFront, services: QueryServices, id: string): Promise<Site> {
  const { Distribution, ETag = '' } = await permitted('cloudfront:GetDistribution', () =>
    cloudFront.getDistribution({ Id: id }),
  );
  const { ARN, DomainName, Status, DistributionConfig } = Distribution!;
  const [arn, config] = [ARN!, DistributionConfig!];
  const places = (config.Origins?.Items ?? []).flatMap((origin) => {
    const found = bucketOrigin(origin.DomainName);
    return found ? [{ origin, ...found }] : [];
  });
  // Bucket ARNs need the partition of the distribution, the second part of its ARN, such as “aws”
  // or “aws-cn”.
  const partition = arn.split(':')[1]!;
  // Several origins may share a bucket, which is then read once and handed to each of them.
  const names = [...new Set(places.map(({ bucketName }) => bucketName))];
  // Without a bucket there is nothing to judge, so no further requests are made.
  const [controls, rewriter, ...buckets] = places.length
    ? await Promise.all([
        listOriginAccessControls(cloudFront),
        readRewriter(cloudFront, config.DefaultCacheBehavior),
        ...names.map((name) => readBucket(services, name, `arn:${partition}:s3:::${name}`)),
      ])
    : [[], undefined];
  return {
    id,
    arn,
    domainName: DomainName!,
    eTag: ETag,
    isDeployed: Status === 'Deployed',
    config,
    origins: places.map(({ origin, kind, bucketName }) => ({
      origin,
      kind,
      bucket: buckets.find(({ name }) => name === bucketName)!,
    })),
    signingControls: controls
      .filter((each) => each.SigningBehavior === 'always' && each.OriginAccessControlOriginType === 's3')
      .map(({ Id, Name }) => ({ id: Id, name: Name })),
    rewriter,
  };
}

async function readBucket(services: QueryServices, name: string, arn: string): Promise<SiteBucket> {
  const client = holdClient(services);
  try {
    const region = await locateBucket(services.clients, name);
    const [policyText, block] = await Promise.all([
      policySetting(client, name).read(),
      publicAccessBlockSetting(client, name).read(),
    ]);
    const policy = parsePolicy(policyText);
    // Thrown to be caught right below: the bucket then counts as one that could not be checked,
    // and no fix is planned on a policy that is only partly understood.
    if (!policy) throw new Error('Its policy cannot be read without losing a part of it.');
    return { name, arn, region, policyText, policy, block };
  } catch (error) {
    // This one concerns the whole reading rather than the one bucket, so it must not end up as a
    // finding.
    if (hasCode(error, 'ConnectionChanged')) throw error;
    return { name, arn, failure: messageOf(error), isMissing: isMissing(error) };
  }
}

/** Whatever comes between a visitor and the origin. Only CloudFront's own functions show their code. */
async function readRewriter(
  cloudFront: CloudFront,
  behavior: DefaultCacheBehavior | undefined,
): Promise<Site['rewriter']> {
  // A Lambda function counts for whichever event it is there, and goes before a CloudFront
  // Function. Its full ARN serves as the name.
  const program = behavior?.LambdaFunctionAssociations?.Items?.[0]?.LambdaFunctionARN;
  if (program) return { name: program };
  const isFirst = ({ EventType }: { EventType: string | undefined }) => EventType === 'viewer-request';
  const arn = behavior?.FunctionAssociations?.Items?.find(isFirst)?.FunctionARN;
  if (!arn) return undefined;
  const name = arn.split('/').at(-1)!;
  // The live stage is what visitors meet; a version still in development may differ.
  const { FunctionCode } = await permitted('cloudfront:GetFunction', () =>
    cloudFront.getFunction({ Name: name, Stage: 'LIVE' }),
  );
  return { name, code: new TextDecoder().decode(FunctionCode) };
}
